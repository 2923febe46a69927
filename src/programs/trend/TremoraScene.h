#pragma once

#include "scene/SceneContent.h"

namespace Kavrel::Orvo::Tremora {

// The picture of the prepare page: two coupled machines with the detectors at 12 o'clock on their housings, and the
// dimensions with the keys "S-M" and "S-C".
SceneContent PrepareScene();

}  // namespace Kavrel::Orvo::Tremora
