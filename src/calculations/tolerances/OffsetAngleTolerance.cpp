/*
 * Maps tolerance rows and their limit lists to XML attributes and elements, and supplies the
 * shared row that grades nothing.
 */
#include "calculations/tolerances/OffsetAngleTolerance.h"

#include <cmath>

namespace Kavrel::Orvo {

OffsetAngleTolerance const& OffsetAngleTolerance::NilTable() {
  // NaN limits leave nothing to compare a value with.
  static OffsetAngleTolerance const nil{"nil-table", {{NAN, NAN}}, {{NAN, NAN}}};
  return nil;
}

void DescribeXml(XmlTable<ToleranceVector>& xml) { xml.Joined("Limits", &ToleranceVector::Limits, ", "); }

void DescribeXml(XmlTable<OffsetAngleTolerance>& xml) {
  // In old files a negative limit means the open end of the last band.
  auto const openEnded = [](double limit) { return limit < 0 ? std::numeric_limits<double>::infinity() : limit; };
  xml.Attribute("Name", &OffsetAngleTolerance::Name);
  xml.Attribute("UnitSystem", &OffsetAngleTolerance::UnitSystem);
  // The conversion runs on reading and on writing, so a negative limit is never written back. NaN
  // passes unchanged because NaN < 0 is false.
  xml.Attribute(
      "Limit", [=](OffsetAngleTolerance const& row) { return openEnded(row.Limit); },
      [=](OffsetAngleTolerance& row, double limit) { row.Limit = openEnded(limit); });
  xml.Element("Offset", &OffsetAngleTolerance::Offset);
  xml.Element("Angle", &OffsetAngleTolerance::Angle);
}

}  // namespace Kavrel::Orvo
