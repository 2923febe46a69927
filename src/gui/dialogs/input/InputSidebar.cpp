#include "gui/dialogs/input/InputSidebar.h"

namespace Kavrel::Orvo {

InputSidebar::InputSidebar(Frame& frame, PopupStack const& popups)
    : m_Sidebar(frame.Root.RightSideVM()),
      m_Focus(frame.Focus),
      m_Sizes(frame.ScreenSizes),
      m_Popups(popups),
      m_ContentChanged(m_Sidebar.SubscribePropertyChanged("ContentModel", [this] {
        m_Sidebar.SetIsOverPopups(false);
        ReleaseFocus();
      })) {
  for (KeyboardBase* const keyboard : {static_cast<KeyboardBase*>(&m_Numeric), static_cast<KeyboardBase*>(&m_Bolt)}) {
    connect(keyboard, &KeyboardBase::TargetChanged, this, [this, keyboard] { OnTargetChanged(*keyboard); });
  }
}

void InputSidebar::ShowKeyboard(InputField& field, QVariantList const& buttons) {
  if (field.Keyboard() == InputField::Generic) return Open();
  KeyboardBase& keyboard =
      field.Keyboard() == InputField::Bolt ? static_cast<KeyboardBase&>(m_Bolt) : static_cast<KeyboardBase&>(m_Numeric);
  Show(keyboard);
  keyboard.SetButtons(buttons);
  keyboard.SetTarget(&field);
}

void InputSidebar::ShowContent(QObject* content, QVariantList const& buttons) {
  m_Content.SetSubContent(content);
  m_Content.SetButtons(buttons);
  Show(m_Content);
}

void InputSidebar::Show(QObject& content) {
  m_Opener = nullptr;
  if (m_Sidebar.ContentModel() != &content) m_Sidebar.SetMinWidth(m_Sizes.RightSidebarMinWidth());
  m_Sidebar.SetContentModel(&content);
  Open();
}

void InputSidebar::Open() {
  m_Opener = m_Focus.CurrentFocus();
  m_Sidebar.SetIsOverPopups(!m_Popups.List().empty());
  m_PopupClosed.Reset();
  if (m_Sidebar.IsOverPopups()) {
    m_PopupClosed = m_Popups.List().back()->SubscribePropertyChanged("IsOpen", [this] {
      if (m_Sidebar.IsOverPopups()) Close();
    });
  }
  // Subscribe again each time, so that pages are notified first, while the field still has the focus.
  m_Closed = m_Sidebar.OnClose.Subscribe([this] {
    if (!m_Sidebar.IsOpen()) ReleaseFocus();
  });
  m_Sidebar.SetIsOpen(true);
}

// The sidebar is closed: clear the focus, so that the next tap on the same field opens it again.
void InputSidebar::ReleaseFocus() {
  for (KeyboardBase* const keyboard : {static_cast<KeyboardBase*>(&m_Numeric), static_cast<KeyboardBase*>(&m_Bolt)}) {
    if (!m_Sidebar.IsOpen() || m_Sidebar.ContentModel() != keyboard) keyboard->SetTarget(nullptr);
  }
  QPointer const opener = std::exchange(m_Opener, nullptr);
  if (opener && m_Focus.CurrentFocus() == opener) m_Focus.ClearFocus();
}

// The field was destroyed with its page.
void InputSidebar::OnTargetChanged(KeyboardBase const& keyboard) {
  if (!keyboard.Target() && m_Sidebar.ContentModel() == &keyboard) Close();
}

}  // namespace Kavrel::Orvo
