/*
 * Translates a focus change into a call on the InputSidebar provided for the QML engine of the
 * newly focused element: open the keypad, show content, or close. The buttons declared in the view
 * go along as plain QObjects.
 */
#include "gui/dialogs/input/FocusResponders.h"

#include "gui/dialogs/input/InputSidebar.h"
#include "gui/framework/elements/VisualTree.h"
#include "gui/framework/look/EngineSingleton.h"

namespace Kavrel::Orvo {

static InputSidebar& SidebarOf(FocusChangedEventArgs const& args) {
  return *Provided<InputSidebar>(qmlEngine(args.NewFocus));
}

static QVariantList AsObjects(QList<ButtonInfo*> const& buttons) {
  QVariantList objects;
  for (ButtonInfo* const button : buttons) objects << QVariant::fromValue<QObject*>(button);
  return objects;
}

void NumericKeyboardResponder::OnGotFocus(FocusChangedEventArgs const& args) {
  auto* field = qobject_cast<InputField*>(args.NewFocus);
  // The focus may land on an element inside a field. Without an enabled field, the sidebar stays
  // as it is.
  if (!field) field = VisualTree::FindAncestor<InputField>(args.NewFocus);
  if (field && field->isEnabled()) SidebarOf(args).ShowKeyboard(*field, AsObjects(m_Buttons));
}

void ContentResponder::OnGotFocus(FocusChangedEventArgs const& args) {
  SidebarOf(args).ShowContent(m_Content, AsObjects(m_Buttons));
}

void CloseSidebarResponder::OnGotFocus(FocusChangedEventArgs const& args) { SidebarOf(args).Close(); }

}  // namespace Kavrel::Orvo
