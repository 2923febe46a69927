// Only tests use this file: no page or program needs it, and measurements do not depend on it.
#pragma once

#include "gui/framework/ViewModelBase.h"

namespace Kavrel::Orvo {

// One live or result value in a box: a number, a text or whatever else its view shows.
class ValueBoxVM : public ViewModelBase {
  Q_OBJECT
  FOR_VIEWS
  Q_PROPERTY(QVariant Value READ Value WRITE SetValue NOTIFY ValueChanged)

 public:
  QVariant const& Value() const { return m_Value; }
  void SetValue(QVariant const& value) {
    // For QVariant, NaN differs from NaN.
    if (!IsNaN(value) || !IsNaN(m_Value)) SetField(m_Value, value, "Value");
  }
  Q_SIGNAL void ValueChanged();

 private:
  static bool IsNaN(QVariant const& value) {
    return value.typeId() == QMetaType::Double && std::isnan(value.toDouble());
  }

  QVariant m_Value = 0.0;
};

// The same with a state, an enumeration of the program that shows it.
class ValueBoxWithStateVM : public ValueBoxVM {
  Q_OBJECT
  FOR_VIEWS
  NOTIFIED(int, State)
};

}  // namespace Kavrel::Orvo
