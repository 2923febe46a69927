/*
 * Collects foot values, shaft end values, angle and offset of each machine from the calculation
 * results. A first pass fills every machine from its own feet and the couplings beside it; the end
 * machines may then take their angle from their neighbour, so that step has to follow the loop.
 */
#include "programs/shaft/scene/misalignment/TrainMachineRotation.h"

#include "programs/shaft/model/ShaftCalcContext.h"
#include "programs/shaft/model/ShaftCoupling.h"

namespace Kavrel::Orvo::Shaft {
namespace {

void ReadFeet(MachineValues& values, TrainMachine const& machine, Direction plane) {
  auto const& feet = machine.Feet();
  if (feet.size() > 1) {
    for (auto const& foot : feet) values.Feet.push_back(foot->ValueReferenced(plane));
    // Holds only until the shaft ends give an angle, which happens where there are coupling
    // results on both sides.
    values.Angle = (values.Feet[1] - values.Feet[0]) / (feet[1]->Distance() - feet[0]->Distance());
  } else if (machine.VirtualFoot()) {
    values.Feet = {machine.VirtualFoot()->ValueReferenced(plane)};
  }
}

}  // namespace

std::vector<MachineValues> TrainMachineValues(ShaftCalcContext const& context, Direction plane) {
  auto const& machines = context.Machines();
  auto const& couplings = context.Couplings();
  int const last = int(machines.size()) - 1;
  // Coupling i joins machines i and i + 1. Null stands both for an index outside the train and for
  // a coupling without a result.
  auto const coupling = [&](int i) { return i >= 0 && i < std::ssize(couplings) ? couplings[i].Result : nullptr; };

  std::vector<MachineValues> all(machines.size(), {.Offset = 0});
  for (int i = 0; i <= last; ++i) {
    MachineValues& values = all[i];
    TrainCoupling const *left = coupling(i - 1), *right = coupling(i);
    if (machines[i].Result) ReadFeet(values, *machines[i].Result, plane);
    if (left) values.LeftEnd = left->MovableShaftEnd.ValueReferenced(plane);
    if (right) values.RightEnd = right->StationaryShaftEnd.ValueReferenced(plane);
    if (left && right) {
      values.Angle = (values.RightEnd - values.LeftEnd) /
                     (right->StationaryShaftEnd.Distance() - left->MovableShaftEnd.Distance());
    }
    if (left && couplings[i - 1].Meta->MountedResultType() != ShaftMeasurementType::Angle)
      values.Offset = left->CouplingOffsetAngle().Offset(plane);
  }

  // An end machine without two feet has the angle of its neighbour, changed by that of the coupling.
  auto const fromNeighbour = [&](int machine, int neighbour) {
    // In a train of one machine this lookup fails, which ends the call before `all` is read at a
    // neighbour that does not exist.
    TrainCoupling const* const between = coupling(std::min(machine, neighbour));
    if (!between || !machines[machine].Result || machines[machine].Result->Feet().size() > 1) return;
    double const angle = all[neighbour].Angle;
    // With 0.3 at the neighbour and 0.1 at the coupling, the first machine gets 0.2 and the last
    // one 0.4.
    all[machine].Angle =
        std::isnan(angle) ? 0 : angle + (machine - neighbour) * between->CouplingOffsetAngle().Angle(plane);
  };
  // The order matters for two machines without an angle: the first becomes 0, and the last then
  // takes the coupling's angle from it.
  fromNeighbour(0, 1);
  fromNeighbour(last, last - 1);
  return all;
}

}  // namespace Kavrel::Orvo::Shaft
