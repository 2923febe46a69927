#pragma once

#include <QPointer>
#include <functional>

namespace Kavrel::Orvo {

class BlockingProgressVM;
class PopupStack;
class PopupWindow;

// Shows the progress of work that the user waits for and may abort, such as a filtered reading.
class ProgressPopup {
 public:
  explicit ProgressPopup(PopupStack& popups) : m_Popups(popups) {}
  ProgressPopup(ProgressPopup const&) = delete;
  ~ProgressPopup() { Close(); }

  // Replaces the popup that is shown. `abort` is never called after Close.
  PopupWindow& Show(char const* labelKey, std::function<void()> const& abort);
  bool IsShown() const { return !m_Shown.isNull(); }
  // Both do nothing while no popup is shown.
  void SetProgress(double percent);
  void Close();

 private:
  PopupStack& m_Popups;
  QPointer<BlockingProgressVM> m_Shown;
};

}  // namespace Kavrel::Orvo
