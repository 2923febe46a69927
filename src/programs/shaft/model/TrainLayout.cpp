/*
 * Lays the setup out along one axis, in three passes whose order matters. The machines and
 * couplings are created first, then one walk with a running position places feet and couplings,
 * and the virtual feet come last because they need the coupling centres and the total length. The
 * walk stops where a distance that it needs is missing.
 */
#include "programs/shaft/model/TrainLayout.h"

#include "calculations/train/TrainCalc.h"
#include "programs/shaft/model/ShaftDataModel.h"
#include "programs/shaft/model/ShaftDistanceValidator.h"

namespace Kavrel::Orvo::Shaft {
namespace {

void AddTrainMachines(TrainCalc& train, ShaftDataModel const& model) {
  train.AddDummyFirstCoupling();
  train.AddMachineLast();
  train.AddMachineLast();
  // Machine i needs the distances of the coupling before it. A machine that lacks its own
  // distances is still added, but as the last one, since nothing behind it can be placed.
  for (int i = 2; i < model.MachineCount() && ShaftDistanceValidator::HasAllCouplingDistances(model, i - 1); ++i) {
    train.AddMachineLast();
    if (!ShaftDistanceValidator::HasAllMachineDistances(model, i, true)) break;
  }
}

// Advances `position` to the last foot.
void AddTrainFeet(TrainMachine& machine, ShaftDataModel const& model, int index, double& position) {
  bool const isAtEnd = index == 0 || index == model.MachineCount() - 1;
  bool const hasDistances = ShaftDistanceValidator::HasAllMachineDistances(model, index, index == 0);
  if (isAtEnd && (!hasDistances || model.CurrentFootCount(index) == 0)) machine.AddVirtualFoot();
  if (!hasDistances) return;
  for (int foot = 0; foot < model.CurrentFootCount(index); ++foot) {
    // The first foot of machine 0 is the origin of the axis.
    double distance = index == 0 && foot == 0 ? 0 : model.GetDistanceValue(index, foot);
    if (std::isnan(distance) && foot == 0 && model.IsDetachedCardan()) distance = 0;
    // Feet placed so far stay, and `position` remains at the last of them.
    if (std::isnan(distance)) return;
    position += distance;
    machine.AddFoot().SetDistance(position);
  }
}

// A virtual foot is about one machine length from its coupling.
void PlaceVirtualFeet(TrainCalc& train, double trainLength) {
  auto const& machines = train.Machines();
  auto const real = std::ranges::count_if(machines, [](auto const& machine) { return !machine->VirtualFoot(); });
  // With a train length of 3000 and two machines with real feet, one machine counts as 1500.
  double const length = real > 0 ? trainLength / static_cast<double>(real) : 5 * trainLength;
  if (auto const& foot = machines.front()->VirtualFoot()) {
    double const centre = train.Couplings().front()->GlobalDistanceC();
    // With the centre at 100 and a length of 1500 the foot lands at 100 - 1400 = -1300.
    foot->SetDistance(centre - (length - centre));
  }
  if (auto const& foot = machines.back()->VirtualFoot()) {
    foot->SetDistance(length + train.Couplings().back()->GlobalDistanceC());
  }
}

}  // namespace

void SyncMachinesAndCouplings(TrainCalc& train, ShaftDataModel const& model) {
  AddTrainMachines(train, model);
  double position = 0;
  for (int i = 0; i < std::ssize(train.Machines()); ++i) {
    AddTrainFeet(*train.Machines()[i], model, i, position);
    if (i > 0 && !ShaftDistanceValidator::HasAllMachineDistances(model, i, true)) break;
    if (i >= model.CouplingCount()) break;
    // Moves from the last foot to the S side of the coupling; an unknown distance adds nothing.
    if (double const toS = model.GetDistanceValue(i, model.CurrentFootCount(i)); !std::isnan(toS)) position += toS;
    if (i >= std::ssize(train.Couplings())) break;
    ShaftCoupling const& coupling = model.Coupling(i);
    double const centre = model.IsDetachedCardan() ? position : position + coupling.SC();
    train.Couplings()[i]->SetGlobalDistances(position, centre, position + coupling.SM());
    train.Couplings()[i]->SetDistanceAB(coupling.AB());
    // The walk goes on from the M side, where the distance to the first foot of the next machine
    // begins.
    if (!std::isnan(coupling.SM())) position += coupling.SM();
  }
  PlaceVirtualFeet(train, position);
}

}  // namespace Kavrel::Orvo::Shaft
