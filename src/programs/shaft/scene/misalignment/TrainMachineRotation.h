#pragma once

#include "programs/shaft/scene/misalignment/RotateAndTransform.h"

namespace Kavrel::Orvo::Shaft {

class ShaftCalcContext;

// Where the calculation has each machine in one plane.
std::vector<MachineValues> TrainMachineValues(ShaftCalcContext const& context, Direction plane);

}  // namespace Kavrel::Orvo::Shaft
