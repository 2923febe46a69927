#include "programs/shaft/model/ShaftDistanceValidator.h"

#include <algorithm>

#include "programs/shaft/model/ShaftDataModel.h"

namespace Kavrel::Orvo::Shaft::ShaftDistanceValidator {
namespace {

struct DistanceCounts {
  int Entered = 0;
  int Missing = 0;
};

DistanceCounts CountDistances(ShaftDataModel const& model, int index, bool includeSDistance, bool requireMF1) {
  int const end = model.CurrentFootCount(index) + (includeSDistance && index < model.MachineCount() - 1 ? 1 : 0);
  DistanceCounts counts;
  for (int key = requireMF1 && index > 0 ? 0 : 1; key < end; ++key) {
    ++(std::isnan(model.GetDistanceValue(index, key)) ? counts.Missing : counts.Entered);
  }
  return counts;
}

}  // namespace

bool HasAllMachineDistances(ShaftDataModel const& model, int index, bool includeSDistance) {
  if (!model.IsHorizontal()) return HasAllMachineDistancesVertical(model);
  return HasAllMachineDistancesHorizontal(model, index, includeSDistance, !model.IsDetachedCardan());
}

bool HasAllMachineDistancesHorizontal(ShaftDataModel const& model, int index, bool includeSDistance, bool requireMF1) {
  return CountDistances(model, index, includeSDistance, requireMF1).Missing == 0;
}

bool HasAllButOneMachineDistancesHorizontal(ShaftDataModel const& model, int index, bool includeSDistance,
                                            bool requireMF1) {
  return CountDistances(model, index, includeSDistance, requireMF1).Missing == 1;
}

bool HasAllMachineDistancesVertical(ShaftDataModel const& model) { return !std::isnan(model.FlangeDiameter()); }

bool HasAllCouplingDistances(ShaftDataModel const& model, int index) { return model.Coupling(index).DistancesOK(); }

bool HasAnyMachineDistance(ShaftDataModel const& model, int index) {
  return CountDistances(model, index, true, true).Entered > 0;
}

bool AllDistancesEntered(ShaftDataModel const& model, bool requireSDistances) {
  for (int i = requireSDistances ? 0 : 1; i < model.MachineCount(); ++i) {
    if (i > 0 && !HasAllCouplingDistances(model, i - 1)) return false;
    if (!HasAllMachineDistances(model, i, true)) return false;
  }
  return true;
}

bool AllButOneDistancesEntered(ShaftDataModel const& model) {
  for (int i = 1; i < model.MachineCount(); ++i) {
    if (!HasAllButOneMachineDistancesHorizontal(model, i, true, true)) return false;
  }
  return true;
}

IndicesWithDistance LastIndicesWithDistance(ShaftDataModel const& model) {
  IndicesWithDistance valid;
  // A first machine whose feet are all locked needs no distances, unless its feet grow.
  bool const growsAtFeet = model.ThermalCompensationEnabled() && std::ranges::any_of(Directions, [&](Direction d) {
                             return model.HasMachineThermalCompensationAtFeet(0, d);
                           });
  bool const isFixed = model.LockedFeet().CountOnMachine(0) == model.CurrentFootCount(0) && !growsAtFeet;
  valid.Machines.push_back(isFixed || HasAllMachineDistances(model, 0, true));
  for (int c = 0; c < model.CouplingCount(); ++c) {
    bool const isReached = c == 0 ? valid.Machines[0] || HasAllMachineDistances(model, 0, false)
                                  : valid.Machines[c] && HasAllMachineDistances(model, c, true);
    valid.Couplings.push_back(isReached && HasAllCouplingDistances(model, c));
    valid.Machines.push_back(valid.Couplings[c] && HasAllMachineDistances(model, c + 1, false));
  }
  return valid;
}

}  // namespace Kavrel::Orvo::Shaft::ShaftDistanceValidator
