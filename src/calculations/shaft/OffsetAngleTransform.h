#pragma once

#include "calculations/numerics/Transforms.h"

// Makes small offsets and angles visible on drawn machines without sending large ones off the screen.
namespace Kavrel::Orvo::OffsetAngleTransform {

inline double SemiLogAngle(double angle) { return Transforms::SemiLog(angle * 250, 1.1); }
inline double SemiLogOffset(double offset) { return Transforms::SemiLog(offset, 7); }

}  // namespace Kavrel::Orvo::OffsetAngleTransform
