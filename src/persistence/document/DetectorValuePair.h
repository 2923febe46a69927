#pragma once

#include "calculations/shaft/OffsetAngleLive.h"
#include "calculations/train/TrainCoupling.h"
#include "devices/bus/messages/PropertyValue.h"
#include "platform/xml/XmlTable.h"

namespace Kavrel::Orvo {

// One device's reading at one moment.
struct DetectorValue {
  float X = 0, Y = 0;  // mm
  float Incl = 0;      // degrees
  UnitType Type{};
  std::int32_t SerialNumber = 0;
  double PsdFixtureOffset = 17;  // mm
  double Temperature = NAN;      // kept to a tenth of a degree
  std::int32_t EMTY = 0;         // the device's type code, a DetectorTypes

  QString ToString() const;
};
void DescribeXml(XmlTable<DetectorValue>& xml);

// What both devices of a shaft measurement read, and the state at that time. Measurements store it as it is.
struct DetectorValuePair {
  DetectorValue Unit1value, Unit2value;
  OffsetAngleLiveMethod LiveMethod = OffsetAngleLiveMethod::None;
  std::optional<QDateTime> TimeStamp;
  std::optional<int> Index;  // of the measured position, from 1
  // Files only distinguish left from everything else: "no adjustment" is read back as an adjustment to the right.
  MeasurementAdjustment Adjustment = MeasurementAdjustment::AdjustmentToTheRight;
  Orvo::PSDOffset PSDOffset;
  int UnderlyingDataCount = 0;          // samples behind the pair
  float UnCoupledRotationEvenness = 0;  // of a sweep with uncoupled shafts

  DetectorValue const& MUnit() const { return Unit1value.Type == UnitType::M ? Unit1value : Unit2value; }
  DetectorValue const& SUnit() const { return Unit1value.Type == UnitType::S ? Unit1value : Unit2value; }
  int LiteralIndex() const { return Index.value_or(-1); }
  // The mean inclination of both detectors.
  double Angle() const;
};
void DescribeXml(XmlTable<PSDOffset>& xml);
void DescribeXml(XmlTable<DetectorValuePair>& xml);

}  // namespace Kavrel::Orvo
