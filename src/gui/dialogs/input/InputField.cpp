/*
 * Keeps the text of a field, in user units, in step with its value, in system units. Typed text
 * enters through SetStringValue, which parses and converts it; a value from outside enters through
 * SetRealValue, which rewrites the text. m_IsTyping keeps the first path from setting off the
 * rewrite, so typed text keeps its form until the focus is lost. Until componentComplete has found
 * the units, no text is written or parsed.
 */
#include "gui/dialogs/input/InputField.h"

#include <QRegularExpression>

#include "foundation/Log.h"
#include "gui/framework/focus/FocusManager.h"
#include "gui/framework/look/EngineSingleton.h"

namespace Kavrel::Orvo {

// One sign before or after the digits, one point, commas between thousands; NaN for anything else.
static double Parse(QString const& text) {
  // The lookahead demands a digit, so "-" or "." alone is no number, while "1,234.5-" gives
  // -1234.5.
  static QRegularExpression const number(R"(^\s*([+-]?)\s*(?=[\d,.]*\d)([\d,]*\.?\d*)\s*([+-]?)\s*$)");
  auto const match = number.match(text);
  bool const hasTwoSigns = !match.captured(1).isEmpty() && !match.captured(3).isEmpty();
  if (!match.hasMatch() || hasTwoSigns) return UnitText::None;
  double const value = match.captured(2).remove(',').toDouble();
  return match.captured(1) == "-" || match.captured(3) == "-" ? -value : value;
}

QString InputField::TextOf(UnitText const& units, double value, Quantity quantity, Classification classification) {
  if (!std::isfinite(value)) return {};
  UnitAndResolutionHandler const& handler = units.Handler();
  QString text = FixedText(handler.ConvertSystemToUserDefaultUnitAndResolution(value, quantity, classification),
                           handler.GetDefaultNumberOfDecimals(quantity, classification));
  // Whole numbers leave here, since chopping zeros would turn 100 into 1. With a point, 3.00
  // becomes "3." and then "3".
  if (!text.contains('.')) return text;
  while (text.endsWith('0')) text.chop(1);
  return text.endsWith('.') ? text.chopped(1) : text;
}

bool InputField::FocusEmpty(FocusManager& focus, QString const& group, Quantity quantity) {
  // The group comes first because GetFocusables is not told which one is meant. It stays active
  // even if no empty field is found.
  focus.SetActiveFocusGroup(focus.FocusGroups().value(group));
  QList<QQuickItem*> const fields = focus.GetFocusables();
  auto const empty = std::ranges::find_if(fields, [quantity](QQuickItem const* element) {
    auto const* const field = qobject_cast<InputField const*>(element);
    bool const isWanted = field && (quantity == Quantity::Unknown || field->m_Quantity == quantity);
    return isWanted && std::isnan(field->RealValue());
  });
  if (empty == fields.end()) return false;
  focus.SetCurrentFocus(*empty);
  return true;
}

InputField::InputField(QQuickItem* parent) : QQuickItem(parent) {
  setAcceptedMouseButtons(Qt::LeftButton);
  setAcceptTouchEvents(true);
  connect(this, &InputField::UnitChanged, this, [this] {
    // With NaN the text may be an unfinished entry, which an update would erase.
    if (!std::isnan(m_RealValue)) UpdateStringValue();
  });
  // Shows the value in its usual format in place of what was typed.
  connect(this, &QQuickItem::activeFocusChanged, this, [this] {
    if (!hasActiveFocus()) UpdateStringValue();
  });
}

void InputField::componentComplete() {
  QQuickItem::componentComplete();
  m_Units = Provided<UnitText>(qmlEngine(this));
  if (m_Quantity == Quantity::Unknown || m_Classification == Classification::Unknown) {
    Log::Error("InputField", u"{0} needs a quantity and a classification", objectName());
    m_Units = nullptr;
    return;
  }
  connect(m_Units, &UnitText::CurrentChanged, this, &InputField::UnitChanged);
  // Writes the text of a value that was set before the units were known.
  Q_EMIT UnitChanged();
}

void InputField::SetRealValue(double value) {
  if (IsSameValue(value, m_RealValue)) return;
  m_RealValue = value;
  if (!m_IsTyping) UpdateStringValue();
  Q_EMIT RealValueChanged();
}

void InputField::SetStringValue(QString const& text) {
  if (!m_Units || text == m_StringValue) return;
  WriteText(text);
  m_IsTyping = true;
  // An owner that limits the value in its RealValueChanged handler calls SetRealValue again while
  // m_IsTyping is still set. Typing 150 where 100 is the maximum thus keeps the text "150", and
  // UsedInstead gives "100".
  SetRealValue(ValueOf(text));
  m_IsTyping = false;
  Q_EMIT UsedInsteadChanged();
}

double InputField::ValueOf(QString const& text) const {
  double const typed = Parse(text);
  return std::isnan(typed) ? typed
                           : m_Units->Handler().ConvertUserDefaultToSystemUnit(typed, m_Quantity, m_Classification);
}

QString InputField::UsedInstead() const {
  if (!m_Units || std::isnan(ValueOf(m_StringValue))) return {};
  auto const text = [this](double value) { return TextOf(*m_Units, value, m_Quantity, m_Classification); };
  QString const used = text(m_RealValue);
  // Compared as shown, so that a difference lost in rounding is not reported: with two decimals,
  // 2.501 and 2.5 both read "2.5".
  return used == text(ValueOf(m_StringValue)) ? QString() : used;
}

void InputField::UpdateStringValue() {
  if (!m_Units) return;
  QString const text = TextOf(*m_Units, m_RealValue, m_Quantity, m_Classification);
  if (text == m_StringValue) return;
  WriteText(text);
  Q_EMIT UsedInsteadChanged();
  // In a side menu, the keypad is connected before the value is set.
  SetIsSelected(m_HasKeyboardFocus && !text.isEmpty());
}

void InputField::WriteText(QString const& text) {
  if (text == m_StringValue) return;
  m_StringValue = text;
  Q_EMIT StringValueChanged();
}

QString InputField::UnitString() const { return m_Units ? m_Units->Unit(m_Quantity, m_Classification) : QString(); }

int InputField::NumberOfDecimalsAllowed() const {
  return m_Units ? m_Units->Handler().GetDefaultNumberOfDecimals(m_Quantity, m_Classification) : 0;
}

void InputField::SetHasKeyboardFocus(bool hasFocus) {
  if (hasFocus == m_HasKeyboardFocus) return;
  // Set before UpdateStringValue, which reads it to decide on the selection.
  m_HasKeyboardFocus = hasFocus;
  m_IsTapped = false;
  // The focus may have moved to a text field while the keypad still wrote here.
  if (!hasFocus) UpdateStringValue();
  SetIsSelected(hasFocus && !m_StringValue.isEmpty());
  Q_EMIT HasKeyboardFocusChanged();
}

void InputField::SetIsSelected(bool isSelected) {
  // Cleared even if the selection stays the same, so that an earlier minus does not carry over to
  // the next number.
  m_BeginsNegative = false;
  if (isSelected == m_IsSelected) return;
  m_IsSelected = isSelected;
  Q_EMIT IsSelectedChanged();
}

// Toggles the shown sign and, for a selected value, notes the sign of its replacement. With 5
// selected, one minus shows -5 and a following 3 gives -3; a second minus shows 5 again, and 3
// gives 3. With -5 selected, the first minus shows 5, yet 3 still gives -3.
void InputField::Negate() {
  bool const isNegative = m_StringValue.contains('-');
  SetStringValue(isNegative ? QString(m_StringValue).remove('-') : '-' + m_StringValue);
  if (m_BeginsNegative)
    m_BeginsNegative = !isNegative;  // a second minus is meant for the sign that is shown
  else
    m_BeginsNegative = true;  // the first one may be that of the digits that follow
}

void InputField::mousePressEvent(QMouseEvent*) { TakeFocus(); }

// Only one finger at a time acts as the mouse. The field also reacts while the hand that holds the display unit
// touches the page.
void InputField::touchEvent(QTouchEvent* event) {
  if (event->touchPointStates().testFlag(QEventPoint::Pressed)) TakeFocus();
}

void InputField::TakeFocus() {
  if (m_IsTapped) SetIsSelected(false);
  forceActiveFocus(Qt::MouseFocusReason);
  // Read after the focus call, which may have attached the keypad. Only then does the next tap end
  // the selection; if the keypad attaches later, SetHasKeyboardFocus clears the flag and that tap
  // counts as the first.
  m_IsTapped = m_HasKeyboardFocus;
}

}  // namespace Kavrel::Orvo
