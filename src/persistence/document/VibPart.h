#pragma once

#include <list>

#include "persistence/document/MachinePart.h"

namespace Kavrel::Orvo {

// One reading of the vibration probe. Files keep most numbers to three decimals.
struct VibDetectorValue {
  std::int32_t SerialNumber = 0;
  double Velocity = 0;
  double Acceleration = 0;
  double RPM = 0;
  double OneX = 0;  // the share at the speed of the shaft, and at its multiples
  float TwoX = 0;
  double ThreeX = 0;
  int BDU = 0;  // condition of the bearing
  QString Notes;
  QDateTime TimeStamp;

  QString ToString() const;
};
void DescribeXml(XmlTable<VibDetectorValue>& xml);

struct VibPart : MachinePart {
  static std::shared_ptr<VibPart> CreateNew() { return std::make_shared<VibPart>(); }

  std::list<VibDetectorValue> DetectorValues;  // in the order taken; list rows keep pointers to them
};
void DescribeXml(XmlTable<VibPart>& xml);

}  // namespace Kavrel::Orvo
