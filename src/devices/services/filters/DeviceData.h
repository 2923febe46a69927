#pragma once

#include "devices/services/filters/FilterGroup.h"

namespace Kavrel::Orvo {

// The values of an S, M or D device: where the laser meets its detector, and its rotation.
class PsdDeviceData : public FilterGroup {
  Q_OBJECT
  NOTIFIED_READONLY(double, Psd0X, NoValue)
  NOTIFIED_READONLY(double, Psd0Y, NoValue)
  // Degrees.
  NOTIFIED_READONLY(double, InclinometerXY, NoValue)

 public:
  // Throws for other types of device, and for a laser that such a device can't measure.
  PsdDeviceData(FilterPurpose purpose, UnitType type, int filterLevel, LaserType laserType);

 private:
  Subscription m_JumpsX, m_JumpsY;
};

// The values of a belt device: the heights at its three sensors.
class PulvoDeviceData : public FilterGroup {
  Q_OBJECT
  NOTIFIED_READONLY(double, Psd0Y, NoValue)
  NOTIFIED_READONLY(double, Psd1Y, NoValue)
  NOTIFIED_READONLY(double, Psd2Y, NoValue)
  NOTIFIED_READONLY(double, InclinometerXY, NoValue)

 public:
  PulvoDeviceData();
};

// The values of a level and of a laser that report them by name. Today's speak the function protocol.
class LevelData : public FilterGroup {
  Q_OBJECT
  NOTIFIED_READONLY(double, TiltX, NoValue)
  NOTIFIED_READONLY(double, InclinometerXY, NoValue)
  NOTIFIED_READONLY(double, InclinometerZY, NoValue)
  NOTIFIED_READONLY(double, InclinometerZX, NoValue)

 public:
  LevelData();
};

class LaserEmitterData : public FilterGroup {
  Q_OBJECT
  NOTIFIED_READONLY(double, Position, NoValue)

 public:
  LaserEmitterData();
};

// The values of a vibrometer.
class VibDeviceData : public FilterGroup {
  Q_OBJECT
  NOTIFIED_READONLY(double, Acceleration, NoValue)
  NOTIFIED_READONLY(double, Velocity, NoValue)
  NOTIFIED_READONLY(double, OneX, NoValue)
  NOTIFIED_READONLY(double, TwoX, NoValue)
  NOTIFIED_READONLY(double, ThreeX, NoValue)
  NOTIFIED_READONLY(double, RPM, NoValue)
  NOTIFIED_READONLY(int, BDU)
  // When the device took the values; set by its model.
  NOTIFIED(QDateTime, TimeStamp)

 public:
  VibDeviceData();
};

}  // namespace Kavrel::Orvo
