#pragma once

#include "scene/models/Mesh.h"

namespace Kavrel::Orvo {

// Stores in each vertex how much daylight reaches it. With `hasShadow` it first adds a grid on the floor below the
// mesh.
void BakeDaylight(Mesh& mesh, bool hasShadow);

}  // namespace Kavrel::Orvo
