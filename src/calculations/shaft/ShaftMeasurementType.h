#pragma once

namespace Kavrel::Orvo {

// The two values that describe a coupling: offset and angle (short flexible coupling), two angles (spacer shaft), or
// one angle (cardan shaft).
enum class ShaftMeasurementType { OffsetAngle, AngleAngle, Angle };

}  // namespace Kavrel::Orvo
