#pragma once

#include "gui/dialogs/input/InputField.h"

namespace Kavrel::Orvo {

// Base of both keypads. The keys edit the text of the target field, which updates its value at once.
class KeyboardBase : public QObject {
  Q_OBJECT
  QML_ELEMENT
  QML_UNCREATABLE("Take a NumericKeyboard or a BoltKeyboard")
  Q_PROPERTY(Kavrel::Orvo::InputField* target READ Target WRITE SetTarget NOTIFY TargetChanged)
  // Shown in place of the usual buttons below the keys.
  Q_PROPERTY(QVariantList buttons READ Buttons WRITE SetButtons NOTIFY ButtonsChanged)
  // Keeps the buttons when the target is removed. They must exist as long as the keypad.
  Q_PROPERTY(bool persistButtons MEMBER m_PersistButtons NOTIFY ButtonsChanged)

 public:
  using QObject::QObject;
  ~KeyboardBase() override { SetTarget(nullptr); }

  InputField* Target() const { return m_Target; }
  void SetTarget(InputField* target);
  QVariantList const& Buttons() const { return m_Buttons; }
  void SetButtons(QVariantList const& buttons);

  Q_SIGNAL void TargetChanged();
  Q_SIGNAL void ButtonsChanged();

 private:
  void OnTargetRemoved();

  QPointer<InputField> m_Target;
  QVariantList m_Buttons;
  bool m_PersistButtons = false;
};

// Types a number digit by digit. The first digit or point replaces a value that was there before, also after a minus;
// the other keys edit it. The decimal mark is a point in every language.
class NumericKeyboard : public KeyboardBase {
  Q_OBJECT
  Q_CLASSINFO("View", "Orvo/Dialogs/NumericKeyboardView.qml")
  QML_ELEMENT

 public:
  static constexpr char const* MODULE = "NumericKeyboard";

  using KeyboardBase::KeyboardBase;

  Q_INVOKABLE void AddDigit(QString const& digit);
  Q_INVOKABLE void Dot();
  Q_INVOKABLE void Erase();
  Q_INVOKABLE void Negate();

 private:
  QString Text() const { return Target() ? Target()->TypedText() : QString(); }
  void Append(QString const& character);
};

// Each key carries a whole value, such as a number of bolts.
class BoltKeyboard : public KeyboardBase {
  Q_OBJECT
  Q_CLASSINFO("View", "Orvo/Dialogs/BoltKeyboardView.qml")
  QML_ELEMENT

 public:
  using KeyboardBase::KeyboardBase;

  Q_INVOKABLE void SetString(QString const& value);
};

}  // namespace Kavrel::Orvo
