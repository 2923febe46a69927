#pragma once

#include "devices/services/devices/LaserSettingsService.h"

namespace Kavrel::Orvo {
class DeviceSlot;
}

namespace Kavrel::Orvo::Indexing {

// Switches the laser's shake warning and display around the acquisitions. The other laser settings are those of the
// calling program. Its shake warning switch is never changed, so it is right however the indexing ends.
class LaserControl : private ILaserSettingsStorage {
 public:
  static constexpr char const* MODULE = "LaserIndexing";

  LaserControl(DeviceManager& deviceManager, DeviceSlot const& laserSlot, ILaserSettingsStorage& callerSettings);

  // Null after Shutdown.
  LaserSettingsService* Settings() { return m_Service.get(); }

  // Null until the laser has reported its state.
  Node* LaserNode() const;
  bool ShakeWarningPresent() const;
  void EnableShakeWarning();
  // Unless forced, a warning that is present stays visible.
  void DisableShakeWarning(bool force);
  void SetLaserWait();
  void ResetLaserView();
  // Sets the shake warning as the calling program has it, and stops following the laser.
  void Shutdown();

 private:
  LaserSettings GetLaserSettings() const override;
  void SetLaserSettings(LaserSettings const& settings) override;
  View* LaserView() const;

  DeviceSlot const& m_LaserSlot;
  ILaserSettingsStorage& m_CallerSettings;
  bool m_IsShakeWarningEnabled = false;
  DeviceView m_PreviousView = DeviceView::LaserTilt;
  std::unique_ptr<LaserSettingsService> m_Service;
};

}  // namespace Kavrel::Orvo::Indexing
