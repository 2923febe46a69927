#pragma once

namespace Kavrel::Orvo {
class TrainCalc;
}

namespace Kavrel::Orvo::Shaft {

class ShaftDataModel;

// Fills an empty train with the machines, feet and couplings of the setup, at their positions from the first foot of
// machine 0. The train ends where distances are missing, but has at least two machines. A machine at either end that
// has no feet, or lacks their distances, gets a virtual foot.
void SyncMachinesAndCouplings(TrainCalc& train, ShaftDataModel const& model);

}  // namespace Kavrel::Orvo::Shaft
