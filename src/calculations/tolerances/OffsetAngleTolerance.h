#pragma once

#include <QString>

#include "calculations/tolerances/ToleranceVector.h"
#include "foundation/types/Enumerations.h"
#include "platform/xml/XmlTable.h"

namespace Kavrel::Orvo {

// One row of a tolerance table: the limits for offsets (lengths) and for angles (slopes).
struct OffsetAngleTolerance {
  QString Name;  // unique within its table
  ToleranceVector Offset;
  ToleranceVector Angle;
  Kavrel::Orvo::UnitSystem UnitSystem = Kavrel::Orvo::UnitSystem::Metric;
  // The upper limit of the row's band. For shafts it is a speed in revolutions per minute: infinite for the last band,
  // NaN for the row that applies without a speed.
  double Limit = std::numeric_limits<double>::quiet_NaN();

  // A row without limits, which grades nothing.
  static OffsetAngleTolerance const& NilTable();

  bool operator==(OffsetAngleTolerance const& other) const {
    return UnitSystem == other.UnitSystem && Name == other.Name && Offset == other.Offset && Angle == other.Angle;
  }
};

void DescribeXml(XmlTable<ToleranceVector>& xml);
void DescribeXml(XmlTable<OffsetAngleTolerance>& xml);

}  // namespace Kavrel::Orvo
