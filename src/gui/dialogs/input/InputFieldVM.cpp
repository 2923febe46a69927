/*
 * Holds the value of a field within an optional range and ties it to numeric model properties.
 * BindField subscribes both ways: a change of the model goes through SetRealValue, and the
 * RealValue notification writes to the model. Two flags stop the echo: m_IsNotifying ignores
 * values set by listeners during a notification, and isReading keeps a value just read from being
 * written back.
 */
#include "gui/dialogs/input/InputFieldVM.h"

#include <QMetaProperty>
#include <QScopedValueRollback>
#include <stdexcept>

namespace Kavrel::Orvo {

void InputFieldVM::SetValidMinMaxSpan(std::optional<MinMaxSpan> span) {
  // Negated so that a NaN limit is refused as well.
  if (span && !(span->Min < span->Max)) throw std::invalid_argument("Min value must be less than max value");
  m_ValidMinMaxSpan = span;
}

double InputFieldVM::AllowedLimitedValue(double value) const {
  if (!m_ValidMinMaxSpan || std::isnan(value)) return value;
  return std::clamp(value, m_ValidMinMaxSpan->Min, m_ValidMinMaxSpan->Max);
}

void InputFieldVM::SetRealValue(double value) {
  // Compares the value before it is limited: with a maximum of 10, setting 15 twice notifies
  // twice.
  if (value == m_RealValue || m_IsNotifying) return;
  m_RealValue = AllowedLimitedValue(value);
  QScopedValueRollback const guard(m_IsNotifying, true);
  NotifyPropertyChanged("RealValue");
  NotifyPropertyChanged("IsEmpty");
}

void InputFieldVM::SetResponder(QObject* responder) {
  if (responder == m_Responder) return;
  m_Responder = responder;
  NotifyPropertyChanged("Responder");
}

// False when the property's type can't hold the value.
static bool WriteNumber(NotifyPropertyChangedBase& owner, QMetaProperty const& property, double value) {
  int const type = property.metaType().id();
  if (type == QMetaType::Double || type == QMetaType::Float) return property.write(&owner, value);
  double const whole = std::nearbyint(value);  // halves to even
  // NaN fails the comparison and is not written; 2.5 is written as 2 and 3.5 as 4.
  return std::abs(whole) <= std::numeric_limits<int>::max() && property.write(&owner, static_cast<int>(whole));
}

void InputFieldVM::BindField(NotifyPropertyChangedBase& owner, char const* name) {
  int const index = owner.metaObject()->indexOfProperty(name);
  if (index < 0) throw std::invalid_argument(std::string(owner.metaObject()->className()) + " has no property " + name);
  QMetaProperty const property = owner.metaObject()->property(index);
  // Shared, because both lambdas outlive this call.
  auto const isReading = std::make_shared<bool>(false);
  auto const read = [this, &owner, property, isReading] {
    QScopedValueRollback const guard(*isReading, true);
    SetRealValue(property.read(&owner).toDouble());
  };
  m_Bindings.push_back(owner.SubscribePropertyChanged(name, read));
  m_Bindings.push_back(SubscribePropertyChanged("RealValue", [this, model = QPointer(&owner), property, isReading] {
    if (model && !*isReading) WriteNumber(*model, property, m_RealValue);
  }));
  // Runs after subscribing, so that models bound earlier receive this value too, while isReading
  // spares the new one.
  read();
}

}  // namespace Kavrel::Orvo
