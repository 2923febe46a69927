#pragma once

#include "scene/Pose.h"

namespace Kavrel::Orvo {
class PulvoCalc;
}

namespace Kavrel::Orvo::Pulvo {

enum class ResultPlane { V, H, Both };

// How far foot F1 is in front of the machine's origin and F2 behind it, in the unit of the result poses below.
inline constexpr float FrontPivotDistance = 1.05f, BackPivotDistance = 1.9f;

// How the movable machine is turned and shifted from its position at rest, exaggerated on a semi-logarithmic scale. It
// turns about the foot that is not to be adjusted. Without a result it is at rest.
Pose ResultPose(PulvoCalc const& result, ResultPlane plane);
// The next frame's pose on the way to `target`: at most 1 degree and 0.1 units further.
Pose Approach(Pose const& from, Pose const& target);

}  // namespace Kavrel::Orvo::Pulvo
