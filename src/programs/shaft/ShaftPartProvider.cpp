#include "programs/shaft/ShaftPartProvider.h"

#include <stdexcept>

#include "persistence/document/HorizontalShaftPart.h"
#include "persistence/session/Session.h"

namespace Kavrel::Orvo::Shaft {
namespace {

std::shared_ptr<HorizontalShaftPart> NewPart(ShaftAppMode mode) {
  using enum TrainItemType;
  auto part = HorizontalShaftPart::CreateNew(mode == ShaftAppMode::Train ? 3 : 2);
  auto& machines = part->Machines;
  machines.front().TypeIdentifier = Pump;
  if (mode == ShaftAppMode::Vertical) {
    machines[0].Name = "Pump";
    machines[1].Name = "Motor";
    machines[1].TypeIdentifier = NoMachine;
    machines[1].Bolts = 6;
    return part;
  }
  for (auto& machine : machines) machine.NumberofFeetPair = 2;
  machines.back().TypeIdentifier = ElectricMotor;
  if (mode == ShaftAppMode::Train) machines[1].TypeIdentifier = GearChange;
  if (mode == ShaftAppMode::DetachedCardan) {
    machines[0].TypeIdentifier = DetachedCardanFixture;
    machines[0].NumberofFeetPair = 0;
    part->Couplings[0].CouplingType = DetachedCardan;
  }
  return part;
}

// Early versions stored two machines and one coupling, with the thermal values at the machines.
void MigrateSingleCoupling(HorizontalShaftPart& part, bool hasFeet) {
  if (!part.S || !part.M || !part.Coupling) return;
  ThermalCompensationOffsetAngle const unset;
  part.Coupling->SHorizontalCompensation = part.S->HorizontalCompensation.value_or(unset);
  part.Coupling->SVerticalCompensation = part.S->VerticalCompensation.value_or(unset);
  part.Coupling->MHorizontalCompensation = part.M->HorizontalCompensation.value_or(unset);
  part.Coupling->MVerticalCompensation = part.M->VerticalCompensation.value_or(unset);
  part.Machines = {*std::exchange(part.S, {}), *std::exchange(part.M, {})};
  part.Couplings = {*std::exchange(part.Coupling, {})};
  for (auto& machine : part.Machines) {
    if (hasFeet && machine.NumberofFeetPair == 0) machine.NumberofFeetPair = 2;
  }
}

void FillMissingTypes(HorizontalShaftPart& part) {
  auto const fill = [](TrainItemType& type, TrainItemType standard) {
    if (type == TrainItemType::NoMachine) type = standard;
  };
  fill(part.Machines[0].TypeIdentifier, TrainItemType::Pump);
  fill(part.Machines[1].TypeIdentifier, TrainItemType::ElectricMotor);
  fill(part.Couplings[0].CouplingType, TrainItemType::ShortFlex);
}

}  // namespace

ShaftAppMode AppModeOf(ProgramType program) {
  switch (program) {
    case ProgramType::Vertical:
      return ShaftAppMode::Vertical;
    case ProgramType::Train:
      return ShaftAppMode::Train;
    case ProgramType::DetachedCardan:
      return ShaftAppMode::DetachedCardan;
    default:
      return ShaftAppMode::Horizontal;
  }
}

std::shared_ptr<HorizontalShaftPart> GetSessionPart(Session& session, ShaftAppMode mode) {
  auto part = session.GetPart<HorizontalShaftPart>();
  if (!part) {
    part = NewPart(mode);
    session.AddPart(part);
    return part;
  }
  bool const isHorizontal = mode != ShaftAppMode::Vertical;
  MigrateSingleCoupling(*part, isHorizontal);
  if (part->Machines.size() < 2 || part->Couplings.size() + 1 != part->Machines.size()) {
    throw std::invalid_argument("A shaft setup needs two or more machines with one coupling between each two");
  }
  if (isHorizontal) FillMissingTypes(*part);
  return part;
}

}  // namespace Kavrel::Orvo::Shaft
