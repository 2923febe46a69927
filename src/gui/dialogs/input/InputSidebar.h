#pragma once

#include "gui/dialogs/input/NumericKeyboard.h"
#include "gui/dialogs/popups/PopupStack.h"
#include "gui/framework/Frame.h"

namespace Kavrel::Orvo {

// Content above a row of buttons, for a sidebar.
class SidebarContentWithButtons : public VM {
  Q_OBJECT
  VIEW("Orvo/Dialogs/SidebarContentWithButtonsView.qml")
  NOTIFIED(QObject*, SubContent)
  NOTIFIED(QVariantList, Buttons)
};

// Opens the right sidebar for the element with the focus, with the keypad of a field or with other content. For a field
// in a popup, the sidebar is shown in front of the popups and closes with that popup.
class InputSidebar : public QObject {
  Q_OBJECT

 public:
  InputSidebar(Frame& frame, PopupStack const& popups);

  // Connects the keypad of the field's keyboard type to the field, and opens the sidebar.
  void ShowKeyboard(InputField& field, QVariantList const& buttons);
  void ShowContent(QObject* content, QVariantList const& buttons);
  void Close() { m_Sidebar.SetIsOpen(false); }

 private:
  void Show(QObject& content);
  void Open();
  void ReleaseFocus();
  void OnTargetChanged(KeyboardBase const& keyboard);

  SidebarVM& m_Sidebar;
  FocusManager& m_Focus;
  Sizes const& m_Sizes;
  PopupStack const& m_Popups;
  NumericKeyboard m_Numeric;
  BoltKeyboard m_Bolt;
  SidebarContentWithButtons m_Content;
  QPointer<QQuickItem> m_Opener;
  Subscription m_ContentChanged;
  Subscription m_Closed;
  Subscription m_PopupClosed;
};

}  // namespace Kavrel::Orvo
