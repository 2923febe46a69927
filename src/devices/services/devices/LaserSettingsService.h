#pragma once

#include "devices/services/devices/DeviceManager.h"
#include "devices/services/functions/Node.h"
#include "devices/services/functions/Operation.h"
#include "devices/services/functions/View.h"

namespace Kavrel::Orvo {

// The common settings of all laser transmitters of a measurement.
struct LaserSettings {
  bool ShakeWarningEnabled = true;
  bool TempWarningEnabled = true;
  DeviceFilter FilterLevel = DeviceFilter::Low;
  Orvo::DeviceView DeviceView = Orvo::DeviceView::LaserTilt;

  friend bool operator==(LaserSettings const&, LaserSettings const&) = default;
};

// Stores these settings in a program's measurement.
class ILaserSettingsStorage {
 public:
  virtual ~ILaserSettingsStorage() = default;
  virtual LaserSettings GetLaserSettings() const = 0;
  // Raises the event when the settings change.
  virtual void SetLaserSettings(LaserSettings const& settings) = 0;
  Event<> LaserSettingsChanged;
};

// Applies the stored settings to every laser in a slot, and the view that the user chooses on one laser to all others.
// A setting is stored only when a laser has accepted it.
class LaserSettingsService {
 public:
  static constexpr char const* MODULE = "LaserSettingsService";

  LaserSettingsService(DeviceManager& deviceManager, ILaserSettingsStorage& storage);

  ILaserSettingsStorage& Storage;
  // The user may switch the shake warning here.
  bool ShakeWarningSettingsAccessible = false;

  void SetShakeWarnings(bool isEnabled);
  void SetTempWarnings(bool isEnabled);
  void SetFilterLevels(DeviceFilter filter);
  void SetDeviceView(DeviceView view);

  // The laser with that serial number has not accepted the setting.
  Event<std::int32_t, bool> SetShakeWarningFailed, SetTempWarningFailed;
  Event<std::int32_t, DeviceFilter> SetFilterLevelFailed;
  Event<std::int32_t, DeviceView> SetDeviceViewFailed;

 private:
  struct FollowedLaser {
    std::optional<Orvo::DeviceView> View{};  // as last reported
    Subscription ControlUpdated{}, StateChanged{};
  };

  std::vector<IDevice*> ConnectedLasers() const;
  void OnDeviceConfigured(IDevice& device);
  void OnViewReported(std::int32_t serialNumber, View const& function);
  void SetWarnings(ActionPropertyResult (Node::*command)(), bool LaserSettings::*setting, bool isEnabled,
                   Event<std::int32_t, bool> const& failed);
  void SetFilterLevel(IDevice& laser, DeviceFilter filter);
  void SetDeviceView(IDevice& laser, DeviceView view);

  template <class T>
  void Store(T LaserSettings::*setting, T value);
  template <class T>
  void StoreWhenTaken(ActionPropertyResult result, IDevice const& laser, T LaserSettings::*setting, T value,
                      Event<std::int32_t, T> const& failed);

  DeviceManager& m_DeviceManager;
  std::map<std::int32_t, FollowedLaser> m_Lasers;           // by serial number
  std::shared_ptr<void> m_Life = std::make_shared<char>();  // lasers may answer after the service is destroyed
  Subscription m_DeviceConfigured;
};

}  // namespace Kavrel::Orvo
