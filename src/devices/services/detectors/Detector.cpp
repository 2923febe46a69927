/*
 * Stores the properties that arrive for a device and turns changes into notifications and events.
 * UpdateProperties stores each value through SetProperty, counts a reading, lets a configured
 * device refresh its functions and finally raises one common event. A change of the connection
 * state also resets what belongs to a single connection: the laser type when it begins, the age of
 * the readings and the live values when it ends. Functions get their data and control updates
 * through UpdateData and UpdateControl.
 */
#include "devices/services/detectors/Detector.h"

#include <QHash>

#include "devices/bus/messages/PropertyNames.h"
#include "foundation/Log.h"

namespace Kavrel::Orvo {
namespace {

// The names by which observers are notified of a device's properties.
QHash<QString, char const*> const& ObservedNames() {
  static QHash<QString, char const*> const names = {
      {Property::UnitName, "UnitName"},
      {Property::Temperature, "Temperature"},
      {Property::BatteryPercentage, "BatteryPercentage"},
      {Property::IsCharging, "IsCharging"},
      {Property::EMTY, "EMTY"},
      {Property::IsDemoDetector, "IsDemo"},
      {Property::IsTestDetector, "IsTest"},
      {Property::ExCertified, "IsExCertified"},
      {Property::ConnectionState, "State"},
      {Property::DiagnosticData, "DiagnosticData"},
  };
  return names;
}

// Null for a property that is not in the table; its changes are stored without a notification by
// name.
char const* ObservedName(QString const& property) { return ObservedNames().value(property); }

}  // namespace

bool Detector::HasProperty(QLatin1StringView name) const {
  auto const isIt = [name](char const* known) { return name == QLatin1StringView(known); };
  // These two are raised by name but are not entries of the table.
  return isIt("IsOnline") || isIt("LaserType") || std::ranges::any_of(ObservedNames(), isIt);
}

QString Detector::UnitName() const { return PropertyOr(Property::UnitName, QString()); }
bool Detector::IsTest() const { return PropertyOr(Property::IsTestDetector, false); }
bool Detector::IsDemo() const { return PropertyOr(Property::IsDemoDetector, false); }
bool Detector::IsExCertified() const { return PropertyOr(Property::ExCertified, false); }
bool Detector::DisableGlobalFilter() const { return PropertyOr(Property::GlobalFilter, false); }

DetectorState Detector::State() const { return static_cast<DetectorState>(PropertyOr(Property::ConnectionState, 0)); }

DetectorTypes Detector::DeviceModel() const { return static_cast<DetectorTypes>(PropertyOr(Property::EMTY, 0)); }

void Detector::SetProperty(QString const& name, PropertyValue const& value) {
  auto const* const old = m_Properties.Get(name);
  // An equal value changes nothing, so a repeated "connected" does not reset the laser type or
  // raise the state events again.
  if (old && *old == value) return;
  m_Properties.Set(name, value);
  if (auto const* const observed = ObservedName(name)) NotifyPropertyChanged(observed);
  if (name != Property::ConnectionState) return;
  bool const isConnected = State() == DetectorState::Connected;
  // Done before the notifications, so that observers of a lost device no longer see its last
  // reading as fresh.
  if (!isConnected) m_Silence = Silence::Unknown;
  NotifyPropertyChanged("IsOnline");
  OnStateChanged();
  // Drops the laser type that a program chose during the previous connection.
  if (isConnected) return SetLaserType(m_MountedLaserType);
  ClearProperties();
}

void Detector::UpdateProperties(PropertyCollection const& properties) {
  // All values are stored before the functions copy them and before the common event, so its
  // observers see the complete update.
  for (auto const& [name, value] : properties) SetProperty(name, value);
  if (IsReading(properties)) CountReading();
  if (IsConfigured()) UpdateFunctions();
  RaisePropertiesUpdated();
}

void Detector::CountReading() {
  ++m_ReadingNumber;
  // A reading from the queue still gets a number, but starts as Short: it is silent from the
  // outset and never fresh.
  m_Silence = State() != DetectorState::Connected ? Silence::Unknown
              : HasWaitingReadings                ? Silence::Short
                                                  : Silence::None;
}

bool Detector::ExpireReading(bool mayHaveMoved) {
  Silence const silence = mayHaveMoved ? Silence::Long : Silence::Short;
  // Relies on the order None, Short, Long of the enum: silence only grows until the next reading.
  // A second call with the same argument returns false, and without a reading there is nothing to
  // expire.
  if (m_Silence == Silence::Unknown || m_Silence >= silence) return false;
  m_Silence = silence;
  if (mayHaveMoved) ResetFilters();
  DataUpdated(*this, {});
  RaisePropertiesUpdated();
  return true;
}

void Detector::ClearProperties() {
  // Name, model and the other lasting properties stay known while the device is away.
  for (auto const& name : {Property::BatteryPercentage, Property::IsCharging, Property::Temperature}) {
    RemoveProperty(name);
  }
  RaisePropertiesUpdated();
}

void Detector::RemoveProperty(QString const& name) {
  // Removed first, so that observers who ask during the notification get the fallback.
  m_Properties.Remove(name);
  if (auto const* const observed = ObservedName(name)) NotifyPropertyChanged(observed);
}

void Detector::RaisePropertiesUpdated() {
  // An exception from an observer goes to the log and not to the code that updates the device.
  PropertiesUpdated.RaiseEach([](std::exception_ptr const& exception) { Log::Exception("DetectorModel", exception); });
}

void Detector::OnStateChanged() {
  StateChanged(*this);
  if (State() != DetectorState::Connected) return;
  // A device that was configured earlier announces it again at each new connection.
  if (IsConfigured()) Configured(*this);
  if (IsInitialized()) Initialized(*this);
}

void Detector::UpdateData(std::vector<FunctionDataUpdate> const& updates) {
  UpdatedValues updated;
  for (auto const& update : updates) {
    auto* const function = Function(update.FunctionIdentifier);
    if (!function) continue;
    // Creates the entry even for an update without values, so the event is raised for that as
    // well.
    auto& ids = updated[update.FunctionIdentifier];
    for (auto const& value : update.Values) ids.push_back(value.first);
    function->UpdateData(update.Values);
  }
  // Raised once, after all functions have their new values.
  if (!updated.empty()) DataUpdated(*this, updated);
}

bool Detector::UpdateControl(std::vector<FunctionPropertyUpdate> const& updates) {
  bool isNews = false;
  for (auto const& update : updates) {
    if (auto* const function = Function(update.FunctionIdentifier))
      isNews |= function->UpdateControl(update.Properties);
  }
  return isNews;
}

void Detector::Write(DeviceFunction, PropertyUpdate const&, std::function<void(bool)>) {
  // Reached only by a caller that treats this device as one whose functions can be written.
  throw std::logic_error("Write properties to detector using DeviceManager.SetDetectorProperty()");
}

}  // namespace Kavrel::Orvo
