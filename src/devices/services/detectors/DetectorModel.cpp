/*
 * Connects the stored properties of a detector with its measurement records and its functions.
 * Each value goes to the records first and then to the base class, which stores it and notifies
 * observers; after that, a configured detector copies its data and battery state into the
 * functions. The first record decides which properties count as measured values, so there must be
 * at least one record.
 */
#include "devices/services/detectors/DetectorModel.h"

#include "devices/bus/messages/PropertyNames.h"
#include "devices/services/functions/Battery.h"
#include "devices/services/functions/Node.h"

namespace Kavrel::Orvo {

double DetectorModelBase::BatteryPercentage() const { return PropertyOr(Property::BatteryPercentage, NoValue); }
bool DetectorModelBase::IsCharging() const { return PropertyOr(Property::IsCharging, false); }
double DetectorModelBase::Temperature() const { return PropertyOr(Property::Temperature, NoValue); }

QString DetectorModelBase::DiagnosticData() const {
  QString const text = PropertyOr(Property::DiagnosticData, QString());
  // A failed read of a text property passes the type check of PropertyOr, so the text "error" has
  // to be sorted out here.
  return text == "error" ? QString() : text;
}

void DetectorModelBase::SetProperty(QString const& name, PropertyValue const& value) {
  // Records get every value, even one that equals the last and that the base class ignores. They
  // are also up to date when the base class notifies observers.
  for (auto* const record : Records()) record->SetProperty(name, value);
  Detector::SetProperty(name, value);
}

bool DetectorModelBase::IsReading(PropertyCollection const& properties) {
  return std::ranges::any_of(Records().front()->BoundProperties(), [&](QString const& name) {
    auto const* const value = properties.Get(name);
    // A value that could not be read is a text, so an update with nothing but errors does not
    // count as a reading.
    return value && value->Type() == PropertyValueType::Double;
  });
}

void DetectorModelBase::ResetFilters() {
  for (auto* const record : Records()) record->ResetFilter();
}

void DetectorModelBase::ClearProperties() {
  for (auto const& name : Records().front()->BoundProperties()) RemoveProperty(name);
  for (auto* const record : Records()) record->Clear();
  // Comes last because it raises PropertiesUpdated, when the records are already empty.
  Detector::ClearProperties();
}

void DetectorModelBase::ConfigureFunctions() {
  // Functions outlive a connection; a second call would add them twice.
  if (IsConfigured()) return;
  ConfigureModelFunctions();
  SetConfigured();
}

void DetectorModelBase::UpdateFunctions() {
  auto data = GetModelDataUpdates();
  data.push_back(
      {DeviceFunction::Battery, {{Battery::Property::StateOfCharge, PropertyValue(BatteryPercentage()).UnboxInt()}}});
  UpdateData(data);
  bool const isNews = UpdateControl(
      {{DeviceFunction::Battery, {{Battery::Property::State, {{Action::Status, std::int32_t{IsCharging()}}}}}}});
  // UpdateControl only reports whether the charging state differs, so an unchanged one raises no
  // event.
  if (isNews) ControlUpdated(*this);
}

void DetectorModelBase::AddNode(std::initializer_list<DeviceFunction> functions) {
  QByteArray list;
  // One byte for each function.
  for (auto const function : functions) list.push_back(static_cast<char>(function));
  auto node = std::make_unique<Node>(this);
  // Name and serial number are copied now, so the name has to be known before the functions are
  // configured.
  node->UpdateConfiguration({{Node::Property::Functions, {{Setting::List, list}}},
                             {Node::Property::NodeName, {{Setting::Name, UnitName()}}},
                             {Node::Property::SerialNumber, {{Setting::Name, SerialNumber()}}}});
  AddFunction(std::move(node));
}

void DetectorModelBase::AddBattery() {
  auto battery = std::make_unique<Battery>(this);
  battery->Enable({Battery::Property::StateOfCharge});
  AddFunction(std::move(battery));
}

void PulvoDetectorModel::ConfigureModelFunctions() {
  // The node's list names the node itself and the battery that is added next; the two have to
  // agree.
  AddNode({DeviceFunction::Battery, DeviceFunction::Node});
  AddBattery();
}

void VibDetectorModel::UpdateProperties(PropertyCollection const& properties) {
  m_IsNewValue = false;
  if (auto const* const value = properties.Get(Property::VibrometerTimestamp)) {
    auto const* const time = std::get_if<QDateTime>(&value->Value());
    // The first timestamp has no predecessor and is not new, since the device may have measured it
    // long ago. With 10:00, 10:00 and 10:05, only the third is new. An unreadable timestamp is
    // kept as an invalid one, so the next readable one counts as new.
    auto const last = std::exchange(m_LastTimeStamp, time ? *time : QDateTime());
    m_IsNewValue = last && time && *time != *last;
    // Set before the base class passes the values on, so that they are recorded with their own
    // time.
    if (m_IsNewValue) DataMeasure.SetTimeStamp(*time);
  }
  DetectorModel::UpdateProperties(properties);
}

// Clearing raises PropertiesUpdated too, which must not count as a new reading.
void VibDetectorModel::ClearProperties() {
  // Has to precede the base call, which raises the event.
  m_IsNewValue = false;
  DetectorModel::ClearProperties();
}

}  // namespace Kavrel::Orvo
