#pragma once

#include <QPointer>
#include <QQuickItem>

#include "gui/framework/display/UnitText.h"

namespace Kavrel::Orvo {

class FocusManager;

// A number that the user types. Its text is in the user's unit and resolution, its value in system units; no value,
// NaN, is an empty text. Keypads write the text, and the value is updated at each key. InputField.qml draws it.
class InputField : public QQuickItem {
  Q_OBJECT
  // In QML, the values of an enum class are reached through its name only.
  Q_CLASSINFO("RegisterEnumClassesUnscoped", "false")
  QML_NAMED_ELEMENT(InputFieldBase)
  Q_PROPERTY(double realValue READ RealValue WRITE SetRealValue NOTIFY RealValueChanged)
  Q_PROPERTY(QString stringValue READ StringValue WRITE SetStringValue NOTIFY StringValueChanged)
  Q_PROPERTY(Kavrel::Orvo::Quantity quantity MEMBER m_Quantity NOTIFY UnitChanged)
  Q_PROPERTY(Kavrel::Orvo::Classification classification MEMBER m_Classification NOTIFY UnitChanged)
  Q_PROPERTY(QString unitString READ UnitString NOTIFY UnitChanged)

  // The value in place of the typed one, when the field's owner has limited it; otherwise empty.
  Q_PROPERTY(QString usedInstead READ UsedInstead NOTIFY UsedInsteadChanged)

  // What the keypad shows and offers.
  Q_PROPERTY(KeyboardType keyboardType MEMBER m_KeyboardType NOTIFY KeyboardChanged)
  Q_PROPERTY(QString description MEMBER m_Description NOTIFY KeyboardChanged)
  Q_PROPERTY(bool negatable MEMBER m_Negatable NOTIFY KeyboardChanged)
  Q_PROPERTY(bool showUnitString MEMBER m_ShowUnitString NOTIFY KeyboardChanged)
  Q_PROPERTY(bool decimalMark READ DecimalMark NOTIFY UnitChanged)
  // A keypad writes into this field.
  Q_PROPERTY(bool hasKeyboardFocus READ HasKeyboardFocus NOTIFY HasKeyboardFocusChanged)
  // The next digit replaces the value that the field had when the keypad opened. Another tap on the field ends this,
  // but neither the second of two quick ones nor the first one after "Next".
  Q_PROPERTY(bool isSelected READ IsSelected NOTIFY IsSelectedChanged)

 public:
  enum KeyboardType { Numeric, Generic, Bolt };
  Q_ENUM(KeyboardType)

  explicit InputField(QQuickItem* parent = nullptr);

  double RealValue() const { return m_RealValue; }
  void SetRealValue(double value);
  QString const& StringValue() const { return m_StringValue; }
  // As typed: a text that is not a number yet is kept, with the value NaN, until the focus is lost.
  void SetStringValue(QString const& text);

  // A value as a field shows it: 2.50 is written 2.5. Empty for NaN.
  static QString TextOf(UnitText const& units, double value, Quantity quantity, Classification classification);
  QString UsedInstead() const;
  QString UnitString() const;
  int NumberOfDecimalsAllowed() const;
  bool DecimalMark() const { return NumberOfDecimalsAllowed() > 0; }
  KeyboardType Keyboard() const { return m_KeyboardType; }
  bool HasKeyboardFocus() const { return m_HasKeyboardFocus; }
  void SetHasKeyboardFocus(bool hasFocus);
  bool IsSelected() const { return m_IsSelected; }
  void SetIsSelected(bool isSelected);
  // What the next digit extends. While the value is selected, only a minus that was typed since.
  QString TypedText() const { return !m_IsSelected ? m_StringValue : m_BeginsNegative ? "-" : ""; }
  // Changes the sign. A selected value stays selected.
  void Negate();
  // Opens the keypad for the first field of the focus group that has no value; false if there is none. With a quantity,
  // only for such fields.
  static bool FocusEmpty(FocusManager& focus, QString const& group, Quantity quantity = Quantity::Unknown);

  Q_SIGNAL void RealValueChanged();
  Q_SIGNAL void StringValueChanged();
  Q_SIGNAL void UsedInsteadChanged();
  Q_SIGNAL void UnitChanged();
  Q_SIGNAL void KeyboardChanged();
  Q_SIGNAL void HasKeyboardFocusChanged();
  Q_SIGNAL void IsSelectedChanged();

 protected:
  void componentComplete() override;
  void mousePressEvent(QMouseEvent* event) override;
  void touchEvent(QTouchEvent* event) override;

 private:
  void TakeFocus();
  double ValueOf(QString const& text) const;
  void UpdateStringValue();
  void WriteText(QString const& text);

  QPointer<UnitText> m_Units;
  Quantity m_Quantity = Quantity::Length;
  Classification m_Classification = Classification::Default;
  double m_RealValue = UnitText::None;
  QString m_StringValue;
  bool m_IsTyping = false;
  KeyboardType m_KeyboardType = Numeric;
  QString m_Description;
  bool m_Negatable = false;
  bool m_ShowUnitString = true;
  bool m_HasKeyboardFocus = false;
  bool m_IsTapped = false;  // since the keypad writes here
  bool m_IsSelected = false;
  bool m_BeginsNegative = false;  // the number that replaces the selected one
};

}  // namespace Kavrel::Orvo
