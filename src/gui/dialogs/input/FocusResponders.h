#pragma once

#include <QQmlListProperty>

#include "gui/dialogs/ButtonInfo.h"
#include "gui/framework/focus/FocusManager.h"

namespace Kavrel::Orvo {

// Base of the responders that views attach to their fields as Focus.responder. An open sidebar
// stays open when the focus is lost.
class SidebarResponder : public QObject, public IFocusResponder {
  Q_OBJECT
  QML_ANONYMOUS

 public:
  using QObject::QObject;
  void OnLostFocus(FocusChangedEventArgs const&) override {}
};

// Opens the keypad of a numeric field.
class NumericKeyboardResponder : public SidebarResponder {
  Q_OBJECT
  QML_ELEMENT
  // Shown in place of the keypad's own buttons.
  Q_PROPERTY(QQmlListProperty<Kavrel::Orvo::ButtonInfo> buttons READ Buttons CONSTANT)

 public:
  using SidebarResponder::SidebarResponder;
  void OnGotFocus(FocusChangedEventArgs const& args) override;
  QQmlListProperty<ButtonInfo> Buttons() { return {this, &m_Buttons}; }

 private:
  QList<ButtonInfo*> m_Buttons;
};

// Shows a view model in the right sidebar, above buttons.
class ContentResponder : public SidebarResponder {
  Q_OBJECT
  QML_ELEMENT
  Q_PROPERTY(QObject* content MEMBER m_Content NOTIFY ContentChanged)
  Q_PROPERTY(QQmlListProperty<Kavrel::Orvo::ButtonInfo> buttons READ Buttons CONSTANT)

 public:
  using SidebarResponder::SidebarResponder;
  void OnGotFocus(FocusChangedEventArgs const& args) override;
  QQmlListProperty<ButtonInfo> Buttons() { return {this, &m_Buttons}; }
  Q_SIGNAL void ContentChanged();

 private:
  QObject* m_Content = nullptr;
  QList<ButtonInfo*> m_Buttons;
};

// Closes the keypad that another field has opened.
class CloseSidebarResponder : public SidebarResponder {
  Q_OBJECT
  QML_ELEMENT

 public:
  using SidebarResponder::SidebarResponder;
  void OnGotFocus(FocusChangedEventArgs const& args) override;
};

}  // namespace Kavrel::Orvo
