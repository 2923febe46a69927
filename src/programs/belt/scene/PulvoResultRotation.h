#pragma once

#include "scene/Pose.h"

namespace Kavrel::Orvo {
class PulvoCalc;
}

namespace Kavrel::Orvo::Pulvo {

enum class ResultPlane { V, H, Both };

// The result poses below have a unit of their own, in which F1 is so far in front of the machine's origin and F2 so
// far behind it.
inline constexpr float FrontPivotDistance = 1.05f, BackPivotDistance = 1.9f;

// How the movable machine is turned and shifted from its place, exaggerated on a semi-logarithmic scale. It turns
// about the foot that is not to be adjusted. Without a result it is at rest.
Pose ResultPose(PulvoCalc const& result, ResultPlane plane);
// One frame's step of the way: at most 1 degree and 0.1 units.
Pose Approach(Pose const& from, Pose const& target);

}  // namespace Kavrel::Orvo::Pulvo
