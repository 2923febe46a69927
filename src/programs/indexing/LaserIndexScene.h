#pragma once

#include "programs/indexing/LaserIndexSteps.h"
#include "scene/SceneContent.h"

namespace Kavrel::Orvo::Indexing {

// The laser on its base, the detector, and what the user is to do, `seconds` after the step has begun. While the laser
// is levelled, the arrow at each screw follows the sign of its axis' tilt.
SceneContent LaserIndexScene(LaserIndexStep const& step, double seconds, double tiltX, double tiltY);

}  // namespace Kavrel::Orvo::Indexing
