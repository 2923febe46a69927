#include "gui/dialogs/input/NumericKeyboard.h"

#include "foundation/Log.h"

namespace Kavrel::Orvo {

void KeyboardBase::SetTarget(InputField* target) {
  if (target == m_Target) return;
  if (m_Target) {
    m_Target->disconnect(this);
    m_Target->SetHasKeyboardFocus(false);
  }
  m_Target = target;
  if (!target) return OnTargetRemoved();
  target->SetHasKeyboardFocus(true);
  connect(target, &QObject::destroyed, this, &KeyboardBase::OnTargetRemoved);
  Q_EMIT TargetChanged();
}

// The buttons belong to the field's page, which may be destroyed together with the field.
void KeyboardBase::OnTargetRemoved() {
  if (!m_PersistButtons) SetButtons({});
  Q_EMIT TargetChanged();
}

void KeyboardBase::SetButtons(QVariantList const& buttons) {
  m_Buttons = buttons;
  Q_EMIT ButtonsChanged();
}

void NumericKeyboard::AddDigit(QString const& digit) {
  Log::Debug(MODULE, u"User clicked: a digit");  // it may belong to an access code
  Append(digit);
}

// In a field of whole numbers, it ends the number: the field allows no digit behind it.
void NumericKeyboard::Dot() {
  if (!Target()) return;
  if (Text().isEmpty() || Text() == "-") Append("0");
  if (!Text().contains('.')) Append(".");
}

void NumericKeyboard::Erase() {
  Log::Debug(MODULE, u"User clicked: erase");
  if (!Target()) return;
  Target()->SetIsSelected(false);
  Target()->SetStringValue(Text().chopped(Text().isEmpty() ? 0 : 1));
}

void NumericKeyboard::Negate() {
  Log::Debug(MODULE, u"Pressed Negate");
  if (Target()) Target()->Negate();
}

void NumericKeyboard::Append(QString const& character) {
  if (character.size() != 1) {
    Log::Error(MODULE, u"Invalid string as input: {0}", character);
    return;
  }
  if (!Target()) return;
  QString text = Text();
  Target()->SetIsSelected(false);
  // The first digit replaces a lone zero.
  if (text == "0" && character != ".") text.clear();
  qsizetype const decimals = text.contains('.') ? text.size() - text.indexOf('.') - 1 : -1;
  if (decimals < Target()->NumberOfDecimalsAllowed()) Target()->SetStringValue(text + character);
}

void BoltKeyboard::SetString(QString const& value) {
  if (Target()) Target()->SetStringValue(value);
}

}  // namespace Kavrel::Orvo
