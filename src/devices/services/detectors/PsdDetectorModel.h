#pragma once

#include "devices/bus/catalogue/DetectorDatabase.h"
#include "devices/services/detectors/DetectorModel.h"
#include "devices/services/messages/MessageProxy.h"

namespace Kavrel::Orvo {

// An S, M or D device: a detector that reports where the laser meets it, and an inclinometer. Zeroing and halving,
// which newer devices do themselves, are done here: the zero offsets live in the Psd function and last as long as this
// object.
class PsdDetectorModel : public DetectorModel<PsdDeviceData> {
 public:
  // Throws for any other type, and for a laser that such a device can't measure.
  PsdDetectorModel(std::int32_t serialNumber, UnitType type, Orvo::LaserType laserType, IMessageProxy& proxy);

  PsdSize Size() const;
  double PsdFixtureOffset() const;
  double WarningThreshold() const;
  // True until the device has reported that its laser is off.
  bool LaserEnabled() const;

  // The laser comes near the border of the detector.
  bool BorderWarningPresent() const;

  // The current display values become 0, or half of what they are; seen with the next values.
  void SetZeroOffsets();
  void HalveZeroOffsets();
  void ResetZeroOffsets() { UpdateZero(0, 0); }
  // NaN leaves an axis as it is.
  void UpdateZero(double xOffset, double yOffset);

  // Switches the device's own laser, if it has one, and lets the device measure at its usual rate and on all its axes.
  // It keeps both settings while it is out of reach or off, so each program writes them at each connection. Devices
  // that don't take them stay as they are.
  void SetUp(bool isLaserOn);

  // Whether the display filters start again when a value jumps.
  void SetThresholdActive(bool isActive = true) { DataView.SetThresholdActive(isActive); }
  void ResetFiltersAndThreshold();

  void Write(DeviceFunction function, PropertyUpdate const& update, std::function<void(bool)> onDone) override;

 private:
  PsdMeta Meta() const;
  void ConfigureModelFunctions() override;
  std::vector<FunctionDataUpdate> GetModelDataUpdates() const override;

  IMessageProxy& m_Proxy;
};

}  // namespace Kavrel::Orvo
