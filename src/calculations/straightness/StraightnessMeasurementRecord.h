#pragma once

#include <QString>
#include <QUuid>
#include <memory>

namespace Kavrel::Orvo {

// One reading of the detector at a point.
struct StraightnessMeasurementRecord {
  QUuid Id;
  double ValueX = 0;  // horizontal; 0 when the detector reads one axis
  double ValueY = 0;  // vertical; the only one that points measured at several rotation angles use
  double Angle = 0;   // rotation of the detector, degrees
  double ExpectedAngle = 0;
  QString TimeStamp;
  QString DetectorBatteryLevel;
  QString DetectorTemperature;
  QString DetectorSerialNumber;
  QString DetectorType;
  QString DetectorVersion;
  QString BoxBatteryLevel;
  QString BoxTemperature;
};

// Readings are compared by identity.
using StraightnessReading = std::shared_ptr<StraightnessMeasurementRecord const>;

}  // namespace Kavrel::Orvo
