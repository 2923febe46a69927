#pragma once

#include "platform/xml/XmlTable.h"

namespace Kavrel::Orvo {

// When a laser was calibrated, axis by axis, as it was known at `Timestamp`. The time since then is the smallest of the
// three differences.
struct LaserCalibration {
  std::int32_t SerialNumber = 0;
  QDateTime Timestamp;
  QDateTime X, Y, Z;
};
void DescribeXml(XmlTable<LaserCalibration>& xml);

}  // namespace Kavrel::Orvo
