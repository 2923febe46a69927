#pragma once

#include "gui/dialogs/input/NumericKeyboard.h"
#include "gui/framework/Frame.h"

namespace Kavrel::Orvo {

// Content above a row of buttons, for a sidebar.
class SidebarContentWithButtons : public VM {
  Q_OBJECT
  Q_CLASSINFO("View", "Orvo/Dialogs/SidebarContentWithButtonsView.qml")
  QML_ELEMENT
  QML_UNCREATABLE("A ContentResponder opens it")
  NOTIFIED(QObject*, SubContent)
  NOTIFIED(QVariantList, Buttons)
};

// What the focus opens in the right sidebar: the keypad of a field, or other content.
class InputSidebar : public QObject {
  Q_OBJECT

 public:
  explicit InputSidebar(Frame& frame);

  // Aims the keypad that the field asks for at it, and opens the sidebar.
  void ShowKeyboard(InputField& field, QVariantList const& buttons);
  void ShowContent(QObject* content, QVariantList const& buttons);
  void Close() { m_Sidebar.SetIsOpen(false); }

 private:
  void Show(QObject& content);
  void OnSidebarChanged();
  void OnTargetChanged(KeyboardBase const& keyboard);

  SidebarVM& m_Sidebar;
  FocusManager& m_Focus;
  Sizes const& m_Sizes;
  NumericKeyboard m_Numeric;
  BoltKeyboard m_Bolt;
  SidebarContentWithButtons m_Content;
  Subscription m_SidebarChanged;
};

}  // namespace Kavrel::Orvo
