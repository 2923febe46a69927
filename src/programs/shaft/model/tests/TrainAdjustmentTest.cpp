#include <gmock/gmock.h>

#include "programs/shaft/model/ShaftMeasurementModel.h"
#include "programs/shaft/model/tests/MachineRig.h"
#include "programs/shaft/model/tests/SetupFixture.h"

namespace Kavrel::Orvo::Shaft {
namespace {

// The usual work on a train: all couplings are measured first, then the machines are moved one by one, live.
class TrainAdjustmentTest : public SetupFixture {
 protected:
  // A machine's shaft line against that of machine 0.
  struct TrainLine {
    double AtZero, Slope;
    double At(double z) const { return AtZero + Slope * z; }
  };

  TrainAdjustmentTest() {
    Start(ShaftAppMode::Train);
    Data->AddMachine();
    Data->AddMachine();
    Data->SetDistanceValue(0, 1, 400);
    Rig.Bodies.Aim = 0;
    Rig.DeclareSlots();
    Rig.Connect();
    Model.emplace(Manager, *Data, Frames);
    for (int c = 0; c < 3; ++c) {
      Data->SetDistanceValue(c, 2, 220);
      EnterDistancesOf(Example, *Data, c);
      Measure(c);
    }
  }

  void MountAt(int coupling) {
    for (Direction const d : Directions) {
      TrainLine const left = Lines[d][coupling], right = Lines[d][coupling + 1];
      double const centre = 700 + 1000 * coupling;
      ModelMachine::Plane& plane = d == Direction::V ? Rig.Machine.V : Rig.Machine.H;
      plane = {right.At(centre) - left.At(centre), right.Slope - left.Slope};
    }
  }
  void Measure(int coupling) {
    MountAt(coupling);
    auto const measurement = Data->HasCompleteMeasurement() || coupling > 0 ? Data->CreateNewMeasurement(coupling)
                                                                            : Data->CurrentMeasurement();
    for (double const angle : {90, 0, -90}) {
      DetectorValuePair pair = ReadingsOf(Rig.Machine, angle, MachineRig::SerialM);
      pair.Unit2value.SerialNumber = MachineRig::SerialS;
      pair.TimeStamp = m_Clock = m_Clock.addSecs(60);
      measurement->ValuesCollection().Add(pair, true);
    }
  }
  // Brings the machine into line with machine 0, with the detectors at that coupling. Checks the live values.
  void Move(int machine, int coupling, Direction direction,
            InclinometerLiveMethods windows = InclinometerLiveMethods::Narrow) {
    auto& live = Model->LiveHandler;
    MountAt(coupling);
    Rig.GoTo((windows == InclinometerLiveMethods::Live360 ? 57 : direction == Direction::V ? 0 : -90) + Off);
    Data->SetActiveCouplingIndex(coupling);
    live.LiveMethod = windows;
    live.Activate();
    machine == coupling ? live.ToggleAdjustToTheLeft() : live.ToggleAdjustToTheRight();
    Rig.Rest();
    live.AnswerMounting(true);  // the warning after they were mounted again
    Lines[direction][machine] = {};
    MountAt(coupling);
    Rig.Rest(3);
    if (!IsDistanceWrong) ExpectFeet(*live.Context(), Lines);
    live.Deactivate();
  }
  void ExpectFeet(ShaftCalcContext const& context, ByDirection<std::array<TrainLine, 4>> const& lines) {
    for (Direction const d : Directions) {
      std::vector<double> expected;
      for (int foot = 0; foot < 8; ++foot) expected.push_back(lines[d][foot / 2].At(foot / 2 * 1000 + foot % 2 * 400));
      EXPECT_THAT(Feet(context, d), testing::Pointwise(testing::DoubleNear(0.01), expected))
          << (d == Direction::V ? "V" : "H");
    }
  }

  ByDirection<std::array<TrainLine, 4>> Lines{{{{0, 0}, {-0.5, 0.0002}, {0.9, -0.0003}, {-0.4, 0.0002}}},
                                              {{{0, 0}, {0.9, -0.0005}, {-1.2, 0.0004}, {2.5, -0.0009}}}};
  ByDirection<std::array<TrainLine, 4>> const Found = Lines;
  bool IsDistanceWrong = false;
  double Off = 0;  // degrees, from where the detectors should be
  MachineRig Rig{*this};
  std::optional<ShaftMeasurementModel> Model;

 private:
  // It is set back before the first move.
  QDateTime m_Clock = QDateTime::currentDateTime().addDays(1);
};

TEST_F(TrainAdjustmentTest, OnlyTheMovedMachinesChangeTheirPlace) {
  struct Step {
    int Machine, Coupling;
    Orvo::Direction Plane;
  };
  using enum Direction;
  for (auto const step : {Step{1, 0, V}, {1, 0, H}, {2, 1, V}, {3, 2, H}, {2, 2, H}, {3, 2, V}}) {
    SCOPED_TRACE(testing::Message() << "machine " << step.Machine << " at coupling " << step.Coupling);
    Move(step.Machine, step.Coupling, step.Plane);
    ExpectFeet(AsLeft(), Lines);
    ExpectFeet(AsFound(), Found);
  }
  Model.reset();
  ASSERT_TRUE(Reopen());
  ExpectFeet(AsLeft(), Lines);
}

TEST_F(TrainAdjustmentTest, AdjustmentsFromRightToLeftAndMeasurementsInBetween) {
  Move(2, 1, Direction::V);
  Move(1, 0, Direction::V);
  ExpectFeet(AsLeft(), Lines);
  Measure(1);
  ExpectFeet(AsLeft(), Lines);
  Move(1, 0, Direction::H);
  ExpectFeet(AsLeft(), Lines);
  ExpectFeet(AsFound(), Found);
}

// The first machine was moved at its other coupling. Then somebody looks, and somebody puts in shims before he opens
// the page.
TEST_F(TrainAdjustmentTest, WhatTheNeighboursMoveHasChangedIsNoMove) {
  Move(1, 0, Direction::V);
  MountAt(1);
  auto& live = Model->LiveHandler;
  Data->SetActiveCouplingIndex(1);
  for (bool const isMoved : {false, true}) {
    SCOPED_TRACE(isMoved);
    if (isMoved) {
      // To where the coupling was before the neighbour's move.
      Lines[Direction::V][2].AtZero -= Found[Direction::V][1].At(1700);
      Lines[Direction::V][2].Slope -= Found[Direction::V][1].Slope;
      MountAt(1);
    }
    Rig.GoTo(0);
    live.Activate();
    live.ToggleAdjustToTheRight();
    Rig.Rest();
    live.AnswerMounting(true);
    Rig.Rest();
    live.Deactivate();
    EXPECT_EQ(Data->LastMeasurement(1)->AdjustmentCollection().Count(), isMoved);
    ExpectFeet(AsLeft(), Lines);
  }
}

TEST_F(TrainAdjustmentTest, BesideAClockPositionTheNeighboursMoveIsNotReadAsAnotherOne) {
  using enum InclinometerLiveMethods;
  Move(1, 1, Direction::H);
  Off = 1.8;
  Move(1, 0, Direction::V);
  Move(2, 2, Direction::V);
  Off = 25;
  Move(2, 1, Direction::H, Wide);
  Off = -25;
  Move(3, 2, Direction::V, Wide);
  Move(3, 2, Direction::H, Wide);
  ExpectFeet(AsLeft(), Lines);
}

TEST_F(TrainAdjustmentTest, Live360StartsFromWhatTheNeighboursMoveHasLeft) {
  Move(1, 0, Direction::V);
  Move(1, 0, Direction::H);
  // The detectors are never mounted again exactly as they were.
  Rig.Bodies.Aim = 0.8;
  Move(2, 1, Direction::V, InclinometerLiveMethods::Live360);
  ExpectFeet(AsLeft(), Lines);
}

TEST_F(TrainAdjustmentTest, AWrongDistanceIsCorrectedAfterTheMoves) {
  Off = 25;
  for (int const coupling : {0, 1, 2}) {
    SCOPED_TRACE(coupling);
    Lines = Found;
    double const sm = Data->Coupling(coupling).SM();
    Data->Coupling(coupling).SetSM(sm + 40);
    IsDistanceWrong = true;
    for (auto const& [machine, at] : {std::pair(1, 0), {2, 1}, {2, 2}}) {
      for (Direction const d : Directions) Move(machine, at, d, InclinometerLiveMethods::Wide);
    }
    Data->Coupling(coupling).SetSM(sm);
    ExpectFeet(AsLeft(), Lines);
    for (auto const& measurement : Data->Instances()) Data->RemoveAdjustment(*measurement);
  }
}

}  // namespace
}  // namespace Kavrel::Orvo::Shaft
