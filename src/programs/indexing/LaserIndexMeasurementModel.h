#pragma once

#include "platform/Routine.h"
#include "programs/indexing/DetectorOffsets.h"
#include "programs/indexing/LaserControl.h"
#include "programs/indexing/laser/LaserIndexOffsets.h"

namespace Kavrel::Orvo {
struct ApplicationServices;
}

namespace Kavrel::Orvo::Indexing {

// The tilt of each axis that the last verification has found, as a slope.
struct LaserIndexDataModel {
  double XTiltError = 0, YTiltError = 0;
};

enum class AcquisitionOutcome { Completed, Cancelled, Shaken, NotHorizontal, OutOfRange, NoValues, WriteFailed };

// The measuring side of the indexing. Its constructor replaces the device manager's slots with "Laser" and "Detector".
class LaserIndexMeasurementModel {
 public:
  static constexpr char const* MODULE = "LaserIndexing";
  // Seconds.
  static constexpr double CalibrationDuration = 3, CalibrationInterval = 0.1, CalibrationCompleteDelay = 1;

  LaserIndexMeasurementModel(ApplicationServices const& services, LaserIndexOffsets& offsets, std::int32_t laserSerial,
                             ILaserSettingsStorage& laserSettings);

  DeviceSlot& LaserSlot;
  DeviceSlot& DetectorSlot;
  DetectorOffsets Detector;
  LaserControl Laser;
  LaserIndexDataModel DataModel;

  // Both are configured and online, and the laser has reported its state.
  bool AreDevicesReady() const;
  // Empty until the laser has reported its state.
  std::optional<LaserAxis> Axis(SpiritLevelDirection direction) const;
  bool AnyTiltOutOfRange() const;

  // Begins a new indexing. The laser keeps the one that it has stored.
  void ClearLaserOffsets();
  // Writes the present settings to a laser and a detector that were disconnected.
  void OnDevicesConnected();

  // Averages the readings of the axis. A calibration makes them its index offsets, and that of Y, the second axis, has
  // the laser store both. A verification records the tilt in DataModel. Ends with AcquisitionEnded, unless stopped.
  void StartAcquisition(SpiritLevelDirection direction, bool isCalibration);
  // Ignored once the laser has been asked to store the indexing.
  void CancelAcquisition(AcquisitionOutcome outcome = AcquisitionOutcome::Cancelled);
  // Call it after every acquisition.
  void StopAcquisition();
  bool IsStoring() const { return m_IsStoring; }
  // Of the latest acquisition.
  AcquisitionOutcome Outcome() const { return m_Outcome; }

  // Leaves the devices as they were found, unless the laser has stored a new indexing.
  void Shutdown();

  Event<double> AcquireProgress;  // percent
  Event<> AcquisitionEnded;       // at most once for each start

 private:
  Routine RunCalibrationVerification(SpiritLevelDirection direction, bool isCalibration);
  Routine Sample(SpiritLevelDirection direction, AxisValues& mean);
  Routine WriteOffsets(SpiritLevelDirection direction, AxisValues mean);
  // Ends the acquisition when the laser refuses a write or takes too long.
  Routine WaitForLaser(std::function<bool()> condition = {});
  void CheckNode();
  void End(AcquisitionOutcome outcome);

  ApplicationServices const& m_Services;
  LaserIndexOffsets& m_Offsets;
  bool m_IsAcquiring = false;
  bool m_HasProposedOffsets = false;
  bool m_IsStoring = false;
  bool m_IsStoreUnconfirmed = false;
  AcquisitionOutcome m_Outcome = AcquisitionOutcome::Cancelled;
  Subscription m_LasersDiscovered, m_NodeUpdated;
  Routines m_Routines;
};

}  // namespace Kavrel::Orvo::Indexing
