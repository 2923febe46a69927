#pragma once

#include <QPointer>

#include "foundation/texts/Lexicon.h"
#include "gui/framework/ObjectListModel.h"
#include "gui/framework/ViewModelBase.h"
#include "gui/framework/elements/SecondTapStopper.h"
#include "platform/FrameLoop.h"

namespace Kavrel::Orvo {

class PopupStack;

// One popup over the whole frame. It shows the view of its content, which declares how the popup around it looks
// (PopupView), and lives until it has closed.
class PopupWindow : public VM {
  Q_OBJECT
  FOR_VIEWS
  Q_PROPERTY(QObject* Content READ Content CONSTANT)
  // False as soon as it closes; the backdrop still fades.
  NOTIFIED_READONLY(bool, IsOpen, true)
  // False just after opening: the second of two quick taps was meant for what is below.
  NOTIFIED_READONLY(bool, CanBeTapped)
  COMMAND(CloseCommand, [this] { Close(); })

 public:
  using Handler = std::function<void()>;

  PopupWindow(PopupStack& stack, VM& content, std::unique_ptr<VM> owned, Handler closed);
  ~PopupWindow() override;

  // Null when its owner has destroyed it.
  VM* Content() const { return m_Content; }
  void Close();

  // The backdrop has faded; the popup, and a content that it owns, are about to be destroyed.
  Event<> Closed;

 private:
  friend class PopupStack;

  PopupStack& m_Stack;
  std::unique_ptr<VM> m_Owned;
  QPointer<VM> m_Content;
  Subscription m_CloseRequested;
  Subscription m_ClosedHandler;
};

// The popups in front of everything else, the newest on top. One for the application; main thread.
class PopupStack : public VM {
  Q_OBJECT
  VIEW("Orvo/Dialogs/PopupLayer.qml")
  Q_PROPERTY(Kavrel::Orvo::ObjectListModelBase* Windows READ GetWindows CONSTANT)

 public:
  // Seconds.
  static constexpr double FadeTime = 0.45;
  static constexpr double DoubleTapTime = SecondTapStopper::Time;

  PopupStack(Lexicon const& lexicon, FrameLoop& frames) : Texts(lexicon), m_Frames(frames) {}

  // Shows a view model until it asks to close, or until something else closes it. Its OnEnter and OnExit are up to the
  // caller.
  PopupWindow& Show(VM& content, PopupWindow::Handler closed = {}) { return Show(content, nullptr, std::move(closed)); }
  // The same, and destroys it afterwards.
  PopupWindow& Show(std::unique_ptr<VM> content, PopupWindow::Handler closed = {});

  // Closes that many of the newest; false when there were fewer.
  Q_INVOKABLE bool Pop(int count = 1);
  void CloseAll() { Pop(static_cast<int>(m_Open.size())); }
  template <class T>
  void Close() {
    CloseWhere([](VM const& content) { return dynamic_cast<T const*>(&content) != nullptr; });
  }
  template <class T>
  void CloseAllBut() {
    CloseWhere([](VM const& content) { return dynamic_cast<T const*>(&content) == nullptr; });
  }
  void CloseWhere(std::function<bool(VM const& content)> const& test);

  // The open ones, oldest first.
  std::vector<PopupWindow*> const& List() const { return m_Open; }

  Lexicon const& Texts;

 private:
  friend class PopupWindow;

  PopupWindow& Show(VM& content, std::unique_ptr<VM> owned, PopupWindow::Handler closed);
  void OnClosing(PopupWindow& window);
  ObjectListModelBase* GetWindows() { return &m_Windows; }

  FrameLoop& m_Frames;
  ObjectListModel<PopupWindow> m_Windows;  // those that fade out included
  std::vector<PopupWindow*> m_Open;
};

}  // namespace Kavrel::Orvo
