#pragma once

#include "devices/bus/messages/Message.h"
#include "devices/services/devices/IDevice.h"
#include "foundation/NotifyPropertyChangedBase.h"

namespace Kavrel::Orvo {

// A measuring device as the application keeps it: the last value of every property that the bus has reported, and the
// device's functions. This class represents a device of an unknown kind, which has no functions; there is a subclass
// for each known kind. A change of a property such as "BatteryPercentage" is raised by name.
class Detector : public NotifyPropertyChangedBase, public IDevice, public IInternalDevice {
 public:
  Detector(std::int32_t serialNumber, UnitType type, Orvo::LaserType laserType = Orvo::LaserType::Line)
      : m_SerialNumber(serialNumber), m_Type(type), m_MountedLaserType(laserType), m_LaserType(laserType) {}

  // Two objects of the same device are equal.
  bool operator==(Detector const& other) const { return m_SerialNumber == other.m_SerialNumber; }

  std::int32_t SerialNumber() const override { return m_SerialNumber; }
  UnitType Type() const override { return m_Type; }
  QString UnitName() const override;
  DetectorState State() const override;
  bool IsTest() const override;
  bool IsDemo() const override;
  bool IsExCertified() const override;
  DetectorTypes DeviceModel() const override;

  // The laser that the device is made for, and the one that a program uses it with until the next connection.
  Orvo::LaserType MountedLaserType() const { return m_MountedLaserType; }
  Orvo::LaserType LaserType() const override { return m_LaserType; }
  void SetLaserType(Orvo::LaserType value) { SetField(m_LaserType, value, "LaserType"); }

  std::uint32_t ReadingNumber() const override { return m_ReadingNumber; }
  bool HasFreshReading() const override { return m_Silence == Silence::None; }
  bool IsSilent() const override { return m_Silence >= Silence::Short; }
  bool MayHaveMoved() const override { return m_Silence == Silence::Long; }
  // The device has been silent for too long, or even for so long that it may have been moved, which restarts the
  // filters. Returns whether that is new; then it raises PropertiesUpdated, and DataUpdated without values.
  bool ExpireReading(bool mayHaveMoved = false);
  // Readings that arrive now may have waited in a queue, and count as old.
  bool HasWaitingReadings = false;

  bool IsConfigured() const override { return m_IsConfigured; }
  bool IsInitialized() const override { return m_IsConfigured; }
  std::vector<std::unique_ptr<Orvo::Function>> const& Functions() const override { return m_Functions; }

  virtual double BatteryPercentage() const { return NoValue; }
  virtual bool IsCharging() const { return false; }

  // The device's values are not filtered at the level that the user chooses for all.
  bool DisableGlobalFilter() const;
  int FilterLevel() const { return m_FilterLevel; }
  virtual void SetFilterLevel(int level) { m_FilterLevel = level; }

  // Copies values from the previous object of this device that the device won't report again.
  virtual void TakeOver(Detector const&) {}
  // Creates the functions of a device that can't list them itself. Call it when the properties are known.
  virtual void ConfigureFunctions() {}

  PropertyCollection const& GetProperties() const { return m_Properties; }
  virtual void SetProperty(QString const& name, PropertyValue const& value);
  virtual void UpdateProperties(PropertyCollection const& properties);
  virtual void UpdateProperties(ReadR const& reply) { UpdateProperties(reply.Values); }
  // Old and new values must not be mixed.
  virtual void ResetFilters() {}
  // Clears the properties that only a connected device has.
  virtual void ClearProperties();
  // Many properties were updated, or cleared.
  Event<> PropertiesUpdated;

  // Throws: a device of this kind takes named properties only, through the device manager.
  void Write(DeviceFunction function, PropertyUpdate const& update, std::function<void(bool)> onDone) override;

 protected:
  bool HasProperty(QLatin1StringView name) const override;
  virtual void OnStateChanged();
  // Whether the properties contain measured values.
  virtual bool IsReading(PropertyCollection const&) { return false; }
  void CountReading();
  // Copies new properties into the functions of a configured device.
  virtual void UpdateFunctions() {}
  void AddFunction(std::unique_ptr<Orvo::Function> function) { m_Functions.push_back(std::move(function)); }
  void SetConfigured() { m_IsConfigured = true; }
  void RemoveProperty(QString const& name);
  // Also returns the fallback when the device could not read the property: its value is then the text "error".
  template <class T>
  T PropertyOr(QString const& name, T fallback) const {
    auto const* const value = m_Properties.Get(name);
    auto const* const told = value ? std::get_if<T>(&value->Value()) : nullptr;
    return told ? *told : fallback;
  }

  // Pass updates to the functions; updates for functions that the device lacks are ignored.
  void UpdateData(std::vector<FunctionDataUpdate> const& updates);
  // Returns whether anything changed; the caller then raises the event.
  bool UpdateControl(std::vector<FunctionPropertyUpdate> const& updates);

 private:
  // Since the newest reading. Unknown before the first one of a connection.
  enum class Silence { Unknown, None, Short, Long };
  void RaisePropertiesUpdated();

  std::int32_t const m_SerialNumber;
  UnitType const m_Type;
  Orvo::LaserType const m_MountedLaserType;
  Orvo::LaserType m_LaserType;
  PropertyCollection m_Properties;
  std::vector<std::unique_ptr<Orvo::Function>> m_Functions;
  bool m_IsConfigured = false;
  std::uint32_t m_ReadingNumber = 0;
  Silence m_Silence = Silence::Unknown;
  int m_FilterLevel = 0;
};

}  // namespace Kavrel::Orvo
