#pragma once

#include "persistence/document/HorizontalShaftPart.h"
#include "programs/framework/tests/ProgramFixture.h"
#include "programs/shaft/model/ShaftCalcContext.h"
#include "programs/shaft/model/ShaftDataModel.h"
#include "programs/shaft/model/ShaftMeasurementModel.h"
#include "programs/shaft/model/tests/MachineRig.h"

namespace Kavrel::Orvo::Shaft {

// A horizontal setup with the distances of the model machine, ready to measure. No detectors are connected yet.
class MeasuringFixture : public ProgramFixture {
 protected:
  using States = ShaftMeasurementInstanceHandler::States;

  MeasuringFixture() {
    auto const part = HorizontalShaftPart::CreateNew(2);
    for (auto& machine : part->Machines) {
      machine.TypeIdentifier = TrainItemType::ElectricMotor;
      machine.NumberofFeetPair = 2;
    }
    part->Machines[1].Distances = {{0, Rig.Machine.MF1}, {1, Rig.Machine.F1F2}};
    part->Couplings[0].SC = Rig.Machine.SC;
    part->Couplings[0].SM = Rig.Machine.SM;
    Sessions.CurrentSession()->AddPart(part);
    Data.Load(part);
    Rig.DeclareSlots();
    Handler.Activate();
  }

  // Offsets, angles over 100 mm and feet, each within 0.01 mm.
  void ExpectMachine(ShaftCalcContext const& context, ModelMachine const& machine) {
    auto const& coupling = context.Couplings().at(0).Result->CouplingOffsetAngle();
    for (auto const direction : Directions) {
      SCOPED_TRACE(direction == Direction::V ? "V" : "H");
      auto const& plane = direction == Direction::V ? machine.V : machine.H;
      EXPECT_NEAR(coupling.Offset(direction), plane.Offset, 0.01);
      EXPECT_NEAR(coupling.Angle(direction) * 100, plane.Angle * 100, 0.01);
      EXPECT_NEAR(Foot(context, 0, direction), machine.F1(plane), 0.01);
      EXPECT_NEAR(Foot(context, 1, direction), machine.F2(plane), 0.01);
    }
  }
  void ExpectStored(ModelMachine const& machine, CalculationObjectType type = CalculationObjectType::AsLeft) {
    ExpectMachine(ShaftCalcContext(Data, type, false), machine);
  }
  static double Foot(ShaftCalcContext const& context, int foot, Direction direction) {
    return context.Machines().at(1).Result->Feet().at(foot)->ValueReferenced(direction);
  }

  bool const HasSession = (Sessions.StartSession(ProgramType::Shaft), true);
  MachineRig Rig{*this};
  ShaftDataModel Data{ShaftAppMode::Horizontal, Sessions, Settings, Configuration};
  ShaftMeasurementModel Model{Manager, Data, Frames};
  ShaftMeasurementInstanceHandler& Handler = Model.InstanceHandler;
  ShaftLiveHandler& Live = Model.LiveHandler;
};

}  // namespace Kavrel::Orvo::Shaft
