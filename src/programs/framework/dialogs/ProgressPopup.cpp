#include "programs/framework/dialogs/ProgressPopup.h"

#include "gui/controls/progress/BlockingProgressVM.h"
#include "gui/dialogs/popups/PopupStack.h"

namespace Kavrel::Orvo {

PopupWindow& ProgressPopup::Show(char const* labelKey, std::function<void()> const& abort) {
  Close();
  auto progress = std::make_unique<BlockingProgressVM>();
  progress->SetLabel(m_Popups.Texts[labelKey]);
  progress->SetAbortCommand(new DelegateCommand([abort](QVariant const&) { abort(); }, {}, progress.get()));
  m_Shown = progress.get();
  return m_Popups.Show(std::move(progress));
}

void ProgressPopup::SetProgress(double percent) {
  if (m_Shown) m_Shown->SetProgress(static_cast<int>(percent));
}

void ProgressPopup::Close() {
  auto const shown = std::exchange(m_Shown, nullptr);
  if (!shown) return;
  shown->SetAbortCommand(nullptr);
  shown->RequestClose();
}

}  // namespace Kavrel::Orvo
