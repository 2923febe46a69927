#include "gui/dialogs/popups/PopupStack.h"

#include "foundation/Log.h"

namespace Kavrel::Orvo {

PopupWindow::PopupWindow(PopupStack& stack, VM& content, std::unique_ptr<VM> owned, Handler closed)
    : m_Stack(stack), m_Owned(std::move(owned)), m_Content(&content) {
  if (auto* const asking = qobject_cast<ViewModelBase*>(&content)) {
    m_CloseRequested = asking->CloseRequested.Subscribe([this] { Close(); });
  }
  connect(&content, &QObject::destroyed, this, &PopupWindow::Close);
  if (closed) m_ClosedHandler = Closed.Subscribe(std::move(closed));
}

PopupWindow::~PopupWindow() {
  if (m_Content) m_Content->disconnect(this);
}

void PopupWindow::Close() {
  if (!IsOpen()) return;
  SetIsOpen(false);
  m_Stack.OnClosing(*this);
}

PopupWindow& PopupStack::Show(std::unique_ptr<VM> content, PopupWindow::Handler closed) {
  VM& shown = *content;
  return Show(shown, std::move(content), std::move(closed));
}

PopupWindow& PopupStack::Show(VM& content, std::unique_ptr<VM> owned, PopupWindow::Handler closed) {
  auto window = std::make_unique<PopupWindow>(*this, content, std::move(owned), std::move(closed));
  m_Open.push_back(window.get());
  auto const open = [shown = QPointer(window.get())] {
    if (shown) shown->SetCanBeTapped(true);
  };
  m_Frames.Queue(open, DoubleTapTime);
  return m_Windows.Add(std::move(window));
}

bool PopupStack::Pop(int count) {
  for (; count > 0 && !m_Open.empty(); --count) m_Open.back()->Close();
  return count == 0;
}

void PopupStack::CloseWhere(std::function<bool(VM const& content)> const& test) {
  for (PopupWindow* const window : std::vector(m_Open)) {
    if (window->Content() && test(*window->Content())) window->Close();
  }
}

void PopupStack::OnClosing(PopupWindow& window) {
  std::erase(m_Open, &window);
  window.SetCanBeTapped(false);
  m_Frames.Queue(
      [closed = QPointer(&window)] {
        if (closed) closed->SetCanBeTapped(true);
      },
      DoubleTapTime);
  m_Frames.Queue(
      [self = QPointer(this), &window] {
        if (!self) return;
        window.Closed.RaiseEach([](std::exception_ptr const& error) { Log::Exception("Window", error); });
        self->m_Windows.RemoveAt(self->m_Windows.IndexOf(&window));
      },
      FadeTime);
}

}  // namespace Kavrel::Orvo
