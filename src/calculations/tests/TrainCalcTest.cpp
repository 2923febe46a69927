/*
 * Checks how positions pass along a train of machines: each coupling's offset and angle place the
 * machine on its right relative to the one on its left, starting from a zero line at the leftmost
 * machine. The fixture builds three machines and two couplings, and Measure feeds a coupling with
 * readings made from a wanted offset and angle. The tests then compare the feet, ordered from left
 * to right, after measurements, thermal growth, trial moves, live moves and reference changes.
 */
#include "calculations/train/TrainCalc.h"

#include <gmock/gmock.h>

#include "calculations/shaft/SimpleShaftThermalGrowth.h"
#include "calculations/tests/ShaftReadings.h"

namespace Kavrel::Orvo {
namespace {

constexpr auto V = Direction::V;
constexpr auto H = Direction::H;

// Machines of two feet each, 400 apart. Couplings at 500 and 1500, measuring planes 200 apart around them.
class Train : public testing::Test {
 protected:
  Train() {
    // The placeholder stands left of the first machine, so a simulated move can be applied to the
    // whole train.
    Calc.AddDummyFirstCoupling();
    for (int i = 0; i < 3; ++i) {
      TrainMachine& machine = Calc.AddMachineLast();
      machine.AddFoot().SetDistance(1000 * i);
      machine.AddFoot().SetDistance(1000 * i + 400);
    }
    for (int i = 0; i < 2; ++i) {
      Coupling(i).SetGlobalDistances(1000 * i + 400, 1000 * i + 500, 1000 * i + 600);
      Coupling(i).MeasuredOffsetAngle.PsdFixtureOffset = 0;
      // With this mode a changed measurement shifts the machines to the right of the coupling.
      // Tests of live moves choose a direction instead.
      Coupling(i).Adjustment = MeasurementAdjustment::NoAdjustment;
    }
  }
  TrainCoupling& Coupling(int index) { return *Calc.Couplings()[index]; }
  TrainFoot& Foot(int machine, int foot) { return *Calc.Machines()[machine]->Feet()[foot]; }
  std::vector<double> Feet(Direction direction, double (TrainFoot::*value)(Direction) const) {
    std::vector<double> values;
    for (TrainFoot const* foot : Calc.Feet()) values.push_back((foot->*value)(direction));
    return values;
  }
  void ExpectFeet(Direction direction, std::vector<double> const& expected,
                  double (TrainFoot::*value)(Direction) const = &TrainFoot::RawValue) {
    // An ordinary comparison would fail on NaN, which marks feet whose position is unknown.
    EXPECT_THAT(Feet(direction, value), testing::Pointwise(testing::NanSensitiveDoubleNear(1e-9), expected));
  }
  // A machine that sits higher by `offset` at the coupling and rises by `angle`.
  static OffsetAnglePosition Position(double offset, double angle) {
    // The planes lie 100 to either side of the coupling centre: offset 0.1 and angle 0.001 give 0
    // on the left and 0.2 on the right.
    return {{0, offset - 100 * angle, 0.1, 0.2}, {0, offset + 100 * angle, 0.3, 0.4}};
  }
  void Measure(int coupling, double offset, double angle) {
    Coupling(coupling).MeasuredOffsetAngle.SetMeasurementPoints(ReadingsAt({0, 90, 180}, Position(offset, angle)));
  }

  TrainCalc Calc;
};

TEST_F(Train, EachCouplingMovesEverythingToItsRight) {
  Measure(0, 0.1, 0.001);
  // The second machine's feet are 500 and 900 from the coupling: 0.1 + 500 * 0.001 = 0.6 and 0.1 +
  // 900 * 0.001 = 1.0. The third machine stays unknown until its own coupling is measured.
  ExpectFeet(V, {0, 0, 0.6, 1.0, NAN, NAN});
  Measure(1, 0.2, -0.001);
  // The second machine's line reaches 0.1 + 1000 * 0.001 = 1.1 at the next coupling. Adding the
  // offset 0.2 gives 1.3, and the angles 0.001 and -0.001 cancel out.
  ExpectFeet(V, {0, 0, 0.6, 1.0, 1.3, 1.3});
  ExpectFeet(H, {0, 0, 0, 0, 0, 0});
  EXPECT_NEAR(Coupling(1).VerticalOffset(), 1.3, 1e-9);
  EXPECT_NEAR(Coupling(1).VerticalAngle(), 0, 1e-12);

  Measure(0, 0, 0);
  ExpectFeet(V, {0, 0, 0, 0, -0.3, -0.7});
  Coupling(0).MeasuredOffsetAngle.SetMeasurementPoints({});
  ExpectFeet(V, {0, 0, NAN, NAN, NAN, NAN});
  // Horizontal offset and angle come first, then the vertical ones. The NaN pair leaves the
  // horizontal positions unknown while the vertical ones are usable.
  Coupling(0).SetManualValues(NAN, NAN, 0.5, 0);
  ExpectFeet(V, {0, 0, 0.5, 0.5, 0.2, -0.2});
  ExpectFeet(H, {0, 0, NAN, NAN, NAN, NAN});
}

TEST_F(Train, ThermalGrowthAndTrialMovesAddToTheMeasuredValues) {
  Measure(0, 0.1, 0.001);
  Measure(1, 0, 0);
  // The second machine's feet grow by 0.1 and 0.2; positions count from the coupling centre.
  SimpleShaftThermalGrowth growth;
  growth.MmachineVerticalSide.SetFeetGrowth(500, 0.1, 900, 0.2);
  Coupling(0).ThermalCompensation.Set(V, growth.VerticalOffset(), growth.VerticalAngle());
  // The growth has a slope of 0.1 / 400 = 0.00025 and an offset of 0.1 - 500 * 0.00025 = -0.025 at
  // the coupling. The third machine follows that line: at 2000 it is 0.075 + 1500 * 0.00125 =
  // 1.95.
  ExpectFeet(V, {0, 0, 0.7, 1.2, 1.95, 2.45});
  Coupling(0).ThermalCompensation.Clear();

  Coupling(0).SetDistanceAB(NAN);
  // With an unknown distance the shaft end falls back to the coupling centre.
  EXPECT_EQ(Coupling(0).MovableShaftEnd.Distance(), 500);
  Coupling(0).SetDistanceAB(100);
  Coupling(0).MSimulationOffsetAngle.Set(V, 0.3, 0.002);
  Coupling(0).SSimulationOffsetAngle.Set(V, -0.05, 0);
  Calc.DummyFirstCoupling()->MSimulationOffsetAngle.Set(V, 0.05, 0);
  ShaftEnd const& stationary = Coupling(0).StationaryShaftEnd;
  ShaftEnd const& movable = Coupling(0).MovableShaftEnd;
  EXPECT_NEAR(stationary.ValueReferenced(V), 0.05, 1e-12);
  EXPECT_NEAR(stationary.ValueUnSimulated(V), 0, 1e-12);
  EXPECT_EQ(movable.Distance(), 600);
  // The moves of 0.05 and -0.05 cancel here, leaving 0.1 + 0.3 at the coupling and a slope of
  // 0.001 + 0.002 over the 100 to the shaft end.
  EXPECT_NEAR(movable.ValueReferenced(V), 0.4 + 100 * 0.003, 1e-12);
  EXPECT_NEAR(movable.ValueUnSimulated(V), 0.1 + 100 * 0.001, 1e-12);
}

TEST_F(Train, MachinesBeyondTheMovedOneKeepTheirPositions) {
  Measure(0, 0.1, 0.001);
  Measure(1, 0.2, -0.001);
  OffsetAngle& live = Coupling(0).MeasuredOffsetAngle;
  live.CurrentLiveMethod = OffsetAngleLiveMethod::VandHLive;
  // The first live value equals the measured state, so the later ones count as moves from there.
  live.SetLiveValue(ReadingAt(20, Position(0.1, 0.001)));

  Coupling(0).Adjustment = MeasurementAdjustment::AdjustmentToTheRight;
  live.SetLiveValue(ReadingAt(20, Position(0.1, 0)));
  // Only the second machine moved. The next coupling takes up the difference, which keeps the
  // third machine at 1.3.
  ExpectFeet(V, {0, 0, 0.1, 0.1, 1.3, 1.3});
  EXPECT_TRUE(Coupling(1).IsCompensated());
  // The beam is interrupted for a moment.
  live.SetLiveValue({0, {20, 0, NAN}, {20, 0, NAN}});
  EXPECT_TRUE(std::isnan(Foot(2, 0).RawValue(V)));
  live.SetLiveValue(ReadingAt(20, Position(0, 0)));
  // The compensation must survive the NaN reading, or the third machine would not return to 1.3.
  ExpectFeet(V, {0, 0, 0, 0, 1.3, 1.3});
  live.FinalizeLiveAdjustment();

  // The leftmost machine goes down by 0.1: nothing else moves.
  Coupling(0).Adjustment = MeasurementAdjustment::AdjustmentToTheLeft;
  live.CurrentLiveMethod = OffsetAngleLiveMethod::VandHLive;
  live.SetLiveValue(ReadingAt(20, Position(0.1, 0)));
  // The offset is that of the right side against the left. With the right side held, a rise from 0
  // to 0.1 puts the left machine at -0.1.
  ExpectFeet(V, {-0.1, -0.1, 0, 0, 1.3, 1.3});

  // A new measurement is no move, not even an unfinished one.
  Coupling(1).Adjustment = MeasurementAdjustment::NoAdjustment;
  Coupling(1).MeasuredOffsetAngle.SetMeasurementPoints({});
  EXPECT_FALSE(Coupling(1).IsCompensated());
  // The compensation is gone, so the third machine lines up with the second at 0 instead of
  // staying at 1.3.
  Measure(1, 0, 0);
  ExpectFeet(V, {-0.1, -0.1, 0, 0, 0, 0});
}

TEST_F(Train, ReferenceFeetHoldTheLine) {
  Measure(0, 0.1, 0.001);
  Measure(1, 0, -0.001);
  auto const expectReferenced = [this](std::vector<double> const& expected) {
    ExpectFeet(V, expected, &TrainFoot::ValueReferenced);
  };
  Foot(1, 0).SetIsReferencePoint(true);
  // One reference foot shifts the line without tilting it: its raw 0.6 is taken off each foot.
  expectReferenced({-0.6, -0.6, 0, 0.4, 0.5, 0.5});
  Foot(2, 1).SetIsReferencePoint(true);
  // Two feet also tilt the line, here by 0.5 over the 1400 between them. At 0, which is 1000
  // before the first reference, that adds 0.5 / 1.4.
  expectReferenced({-0.6 + 0.5 / 1.4, -0.6 + 0.3 / 1.4, 0, 0.4 - 0.2 / 1.4, 0.5 - 0.5 / 1.4, 0});
  // The line follows its feet.
  Measure(1, 0.7, -0.001);
  EXPECT_NEAR(Foot(2, 1).ValueReferenced(V), 0, 1e-9);
  Measure(1, 0, -0.001);
  Foot(1, 0).SetIsReferencePoint(false);
  Foot(2, 1).SetIsReferencePoint(false);
  expectReferenced({0, 0, 0.6, 1.0, 1.1, 1.1});

  Calc.BestFit.BestFit(StraightnessReferenceMode::ReferenceLineBestFitAroundZero, BestFitOptimization::LeastSquares);
  auto const fitted = Feet(V, &TrainFoot::ValueReferenced);
  EXPECT_NEAR(std::accumulate(fitted.begin(), fitted.end(), 0.0), 0, 1e-9);
  Foot(0, 1).SetIsReferencePoint(true);
  std::vector<double> moved = fitted;
  for (double& value : moved) value -= fitted[1];
  // The single reference foot keeps the slope of the fit and moves the line in parallel through
  // itself.
  expectReferenced(moved);

  Foot(2, 0).SimulationOffset.V = 0.3;
  Foot(2, 0).ValueReferencedBeforeAdjust.V = 0.1;
  EXPECT_NEAR(Foot(2, 0).ValueSimulated(V), moved[4] + 0.3, 1e-9);
  // The target is the value before the adjustment plus the planned move, 0.1 + 0.3 = 0.4.
  EXPECT_NEAR(Foot(2, 0).RemainingAdjustmentValue(V), moved[4] - 0.4, 1e-9);
}

TEST_F(Train, AMachineAddedOnTheLeftMovesAllOthers) {
  Measure(0, 0, 0);
  Measure(1, 0, 0);
  Calc.AddMachineFirst().AddFoot().SetDistance(-1000);
  // Index 0 now means the new coupling at -500; the older ones moved up by one.
  Coupling(0).SetGlobalDistances(-600, -500, -400);
  Coupling(0).MeasuredOffsetAngle.PsdFixtureOffset = 0;
  Coupling(0).Adjustment = MeasurementAdjustment::NoAdjustment;
  Measure(0, 0.1, 0.001);
  ExpectFeet(V, {0, 0.6, 1.0, 1.6, 2.0, 2.6, 3.0});
  Calc.DummyFirstCoupling()->MSimulationOffsetAngle.Set(V, 0.5, 0);
  ExpectFeet(V, {0.5, 1.1, 1.5, 2.1, 2.5, 3.1, 3.5});

  Foot(1, 0).SetIsReferencePoint(true);
  EXPECT_THAT(Calc.GetFixedFeet(), testing::ElementsAre(&Foot(1, 0)));
  EXPECT_EQ(Calc.GetMovableFeet().size(), 6u);
  TrainMachine const* const machine = Calc.Machines()[1].get();
  EXPECT_THAT(Calc.GetFixedFeet(machine), testing::ElementsAre(&Foot(1, 0)));
  EXPECT_THAT(Calc.GetMovableFeet(machine), testing::ElementsAre(&Foot(1, 1)));

  Calc.Clear();
  Calc.AddMachineLast().AddFoot();
  // Neither the reference line nor the simulated 0.5 may outlive the clearing.
  EXPECT_THAT(Feet(V, &TrainFoot::ValueReferenced), testing::ElementsAre(0));
}

TEST(TrainWithoutPlaceholder, TheLeftmostMachineIsTheZeroLine) {
  TrainCalc train;
  train.AddMachineLast().AddFoot();
  TrainFoot& virtualFoot = train.AddMachineLast().AddVirtualFoot();
  virtualFoot.SetDistance(300);
  EXPECT_EQ(train.Feet().size(), 1u);
  EXPECT_EQ(train.Feet()[0]->RawValue(V), 0);
  // A virtual foot is missing from the list of feet but still gets a position once its coupling
  // has values: 0.1 + (300 - 100) * 0.001 = 0.3.
  EXPECT_TRUE(std::isnan(virtualFoot.RawValue(V)));
  train.Couplings()[0]->SetGlobalDistances(50, 100, 200);
  train.Couplings()[0]->SetManualValues(0.1, 0.001, 0, 0);
  EXPECT_NEAR(virtualFoot.RawValue(H), 0.3, 1e-12);
}

}  // namespace
}  // namespace Kavrel::Orvo
