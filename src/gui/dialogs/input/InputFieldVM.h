#pragma once

#include <QPointer>
#include <optional>

#include "gui/dialogs/input/InputField.h"
#include "gui/framework/ViewModelBase.h"

namespace Kavrel::Orvo {

// Describes one numeric field of a page: InputField { vm: … }
class InputFieldVM : public ViewModelBase {
  Q_OBJECT
  // In QML, the values of an enum class are reached through its name only.
  Q_CLASSINFO("RegisterEnumClassesUnscoped", "false")
  FOR_VIEWS
  // The order among the fields of its focus group.
  NOTIFIED(int, Priority)
  NOTIFIED(QString, FocusGroup)
  // Opens the keypad; null for the default one. Belongs to the view.
  Q_PROPERTY(QObject* Responder READ Responder WRITE SetResponder NOTIFY ResponderChanged)
  NOTIFIED(QString, Key)
  NOTIFIED(QString, Path)
  NOTIFIED(QString, LargeInfoText)
  NOTIFIED(bool, ShowLargeInfoText, true)
  NOTIFIED(bool, ForceLargeInfoText)
  NOTIFIED(bool, ShowSmallInfoText, true)
  // The keypad's header.
  NOTIFIED(QString, Description)
  NOTIFIED(Kavrel::Orvo::Quantity, Quantity, Kavrel::Orvo::Quantity::Length)
  NOTIFIED(Kavrel::Orvo::Classification, Classification, Kavrel::Orvo::Classification::Default)
  NOTIFIED(Kavrel::Orvo::InputField::KeyboardType, KeyboardType, Kavrel::Orvo::InputField::Numeric)
  NOTIFIED(bool, Negatable)
  NOTIFIED(bool, IsRequired)
  // In system units. Also raised when an empty field stays empty.
  Q_PROPERTY(double RealValue READ RealValue WRITE SetRealValue NOTIFY RealValueChanged)
  Q_PROPERTY(bool IsEmpty READ IsEmpty NOTIFY IsEmptyChanged)

 public:
  using ViewModelBase::ViewModelBase;

  struct MinMaxSpan {
    double Min, Max;
  };
  std::optional<MinMaxSpan> const& ValidMinMaxSpan() const { return m_ValidMinMaxSpan; }
  // Throws unless the minimum is less than the maximum.
  void SetValidMinMaxSpan(std::optional<MinMaxSpan> span);
  double AllowedLimitedValue(double value) const;

  double RealValue() const { return m_RealValue; }
  void SetRealValue(double value);
  bool IsEmpty() const { return std::isnan(m_RealValue); }

  QObject* Responder() const { return m_Responder; }
  void SetResponder(QObject* responder);

  // Keeps this field and a numeric property of a model equal from now on, beginning with the model's value. A value
  // that an integer property can't hold, such as NaN, is not written.
  void BindField(NotifyPropertyChangedBase& owner, char const* property);

  Q_SIGNAL void RealValueChanged();
  Q_SIGNAL void IsEmptyChanged();
  Q_SIGNAL void ResponderChanged();

 private:
  double m_RealValue = 0;
  bool m_IsNotifying = false;
  std::optional<MinMaxSpan> m_ValidMinMaxSpan;
  QPointer<QObject> m_Responder;
  std::vector<Subscription> m_Bindings;
};

}  // namespace Kavrel::Orvo
