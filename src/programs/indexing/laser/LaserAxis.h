#pragma once

#include "devices/services/devices/IDevice.h"
#include "devices/services/functions/FineAngle.h"
#include "devices/services/functions/Inclinometer.h"
#include "devices/services/functions/Operation.h"

namespace Kavrel::Orvo::Indexing {

// X and Y are indexed while the laser lies flat; Z is calibrated while it stands upright.
enum class SpiritLevelDirection { X, Y, Z };

// One number for each of the two sensors of an axis: readings, or index offsets.
struct AxisValues {
  double Tilt = 0, Inclinometer = 0;

  bool IsValid() const { return !std::isnan(Tilt) && !std::isnan(Inclinometer); }
};

// The laser has all functions of an axis and has reported their state. False while it is not connected.
bool HasReportedOffsets(IDevice const& laser);

// The properties of one axis of a laser that has the functions Tilt, Inclinometer and Operation.
struct LaserAxis {
  static constexpr double IndexOffsetEpsilon = 1e-5;

  LaserAxis(IDevice const& laser, SpiritLevelDirection direction);

  AxisValues Readings() const { return {Tilt.Value(), Inclinometer.Value()}; }
  AxisValues IndexOffsets() const { return {Tilt.IndexOffset(), Inclinometer.IndexOffset()}; }
  bool IsOffsetZero() const {
    return std::abs(Tilt.IndexOffset()) < IndexOffsetEpsilon &&
           std::abs(Inclinometer.IndexOffset()) < IndexOffsetEpsilon;
  }
  // False for NaN.
  bool IsTiltOutOfRange() const { return !std::isnan(Tilt.Value()) && std::isnan(FineAngle(Tilt)); }

  SensorProperty& Tilt;
  SensorProperty& Inclinometer;
  SetStepActionProperty& Calibration;
};

}  // namespace Kavrel::Orvo::Indexing
