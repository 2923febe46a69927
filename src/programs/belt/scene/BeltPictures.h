#pragma once

#include "programs/belt/scene/AdjustmentArrow.h"
#include "programs/belt/scene/PulvoResultRotation.h"
#include "scene/SceneContent.h"

// What the belt program's views show. Each looks from the side of the movable machine.
namespace Kavrel::Orvo::Pulvo::BeltPictures {

inline constexpr char const* DistanceKey = "F1-F2";

// The drive on its plate, with the field F1-F2 and the headers "M" and "S".
SceneContent Prepare(bool isLeft);
// The movable machine's feet, while their distance is entered.
SceneContent Distance(bool isLeft);
// One machine's sheave, while its menu is open.
SceneContent Menu(bool isLeft, bool isM);

// The drive with the movable machine in the pose `deflection`, and the arrows.
SceneContent Measure3D(PulvoCalc const& result, Pose const& deflection, Arrows const& arrows);
// The same from the side (V) or from above (H), with a line for the face of each sheave.
SceneContent Grid(PulvoCalc const& result, ResultPlane plane, Pose const& deflection, Arrows const& arrows);

}  // namespace Kavrel::Orvo::Pulvo::BeltPictures
