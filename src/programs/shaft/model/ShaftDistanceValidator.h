#pragma once

#include <vector>

namespace Kavrel::Orvo::Shaft {
class ShaftDataModel;
}

// Checks which distances of a setup are entered. The "S distance" of a machine leads from its last foot pair to the
// next stationary detector; "MF1" leads from the movable detector before it to its first foot pair.
namespace Kavrel::Orvo::Shaft::ShaftDistanceValidator {

// By the rules of the model's mode.
bool HasAllMachineDistances(ShaftDataModel const& model, int index, bool includeSDistance);
bool HasAllMachineDistancesHorizontal(ShaftDataModel const& model, int index, bool includeSDistance, bool requireMF1);
bool HasAllButOneMachineDistancesHorizontal(ShaftDataModel const& model, int index, bool includeSDistance,
                                            bool requireMF1);
bool HasAllMachineDistancesVertical(ShaftDataModel const& model);
bool HasAllCouplingDistances(ShaftDataModel const& model, int index);
bool HasAnyMachineDistance(ShaftDataModel const& model, int index);

// Without `requireSDistances`, machine 0 needs none.
bool AllDistancesEntered(ShaftDataModel const& model, bool requireSDistances);
// Every machine from the second on lacks exactly one distance.
bool AllButOneDistancesEntered(ShaftDataModel const& model);

// For each coupling and machine: it and everything before it along the train have their distances.
struct IndicesWithDistance {
  std::vector<bool> Couplings;
  std::vector<bool> Machines;
};
IndicesWithDistance LastIndicesWithDistance(ShaftDataModel const& model);

}  // namespace Kavrel::Orvo::Shaft::ShaftDistanceValidator
