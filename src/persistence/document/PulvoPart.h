#pragma once

#include "calculations/tolerances/PulvoToleranceManager.h"
#include "persistence/document/MachinePart.h"

namespace Kavrel::Orvo {

// How the devices sit on the sheaves.
enum class DetectorOrientation { Left, Right, AutoLeft, AutoRight };

// One reading of a belt-alignment device: the Y values of its three sensors.
struct PulvoDetectorValue {
  std::int32_t SerialNumber = 0;
  double Psd0Y = 0, Psd1Y = 0, Psd2Y = 0;
  double Temperature = 0;
  double InclinometerXY = 0;
  QString Timestamp;
};
void DescribeXml(XmlTable<PulvoDetectorValue>& xml);

// The tolerance table by which a belt measurement was graded.
struct PulvoTolerancesSO {
  bool Enabled = false;
  std::vector<OffsetAngleTolerance> Tolerances;  // by level
  QString TableName;

  PulvoTolerancesSO() = default;
  explicit PulvoTolerancesSO(PulvoToleranceManager const& manager);
  void UpdateTolerances(PulvoToleranceManager const& manager);
};
void DescribeXml(XmlTable<PulvoTolerancesSO>& xml);

// Belt alignment. Lengths in mm; M and S are the movable and the stationary sheave.
struct PulvoPart : MachinePart {
  void RemoveMeasuredData(AttachmentMap&) override;
  void Unlock() override;

  double DistanceF1F2 = 0;
  std::vector<PulvoDetectorValue> DetectorValues;
  double SheaveWidthM = 0, SheaveWidthS = 0;
  Orvo::DetectorOrientation DetectorOrientation = Orvo::DetectorOrientation::Left;
  int ToleranceLevel = 0;
  std::optional<PulvoTolerancesSO> ToleranceTable;
  double RPM = 0;
  double SheaveDiameterM = 0, SheaveDiameterS = 0;
  // The drive was finished: the user must agree before a new reading changes its result.
  bool AsksBeforeReading = false;
};
void DescribeXml(XmlTable<PulvoPart>& xml);

}  // namespace Kavrel::Orvo
