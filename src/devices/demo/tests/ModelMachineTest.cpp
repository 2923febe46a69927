/*
 * Checks the model machine, which computes what the S and M detectors read at an angle of the
 * shafts, and a demo detector that takes its readings from it. The tests go from plain readings
 * through moves of the feet and new distances to a detector that falls back on its own settings
 * once the machine is gone.
 */
#include "devices/demo/ModelMachine.h"

#include <gtest/gtest.h>

#include "devices/demo/DemoDetectors.h"
#include "devices/demo/DemoMachine.h"
#include "testing/ScriptedHost.h"

namespace Kavrel::Orvo {

TEST(ModelMachineTest, ReadingsMatchAHandCalculation) {
  struct Row {
    double Angle, SX, SY, MX, MY;
  };
  ModelMachine const machine;
  // A half turn, from 90 to -90, reverses the sign of each spot coordinate.
  for (auto const row : {Row{90, 0.4758, -0.2955, -0.2842, -0.1805}, Row{0, -0.2955, -0.4758, 0.1805, -0.2842},
                         Row{-90, -0.4758, 0.2955, 0.2842, 0.1805}}) {
    auto const s = machine.S(row.Angle), m = machine.M(row.Angle);
    EXPECT_EQ(s.Inclinometer, -row.Angle);
    EXPECT_EQ(m.Inclinometer, row.Angle);
    EXPECT_NEAR(s.PsdX, row.SX, 1e-4);
    EXPECT_NEAR(s.PsdY, row.SY, 1e-4);
    EXPECT_NEAR(m.PsdX, row.MX, 1e-4);
    EXPECT_NEAR(m.PsdY, row.MY, 1e-4);
  }
}

TEST(ModelMachineTest, MovingTheFeetByTheirValuesAlignsIt) {
  ModelMachine machine;
  machine.MoveFeet(machine.V, -0.10, 0.30);
  EXPECT_NEAR(machine.V.Offset, 0, 1e-12);
  EXPECT_NEAR(machine.V.Angle, 0, 1e-12);
  // The move acts on V alone, and H keeps its own foot values.
  EXPECT_NEAR(machine.F1(machine.H), -0.07, 1e-12);
  EXPECT_NEAR(machine.F2(machine.H), 0.17, 1e-12);
}

TEST(ModelMachineTest, DistancesEnteredAfterAMeasurementDoNotMoveTheSpots) {
  ModelMachine machine;
  machine.FixtureOffset = 0;
  auto const s = machine.S(0), m = machine.M(0);
  machine.SetDistances(1000, 500, true);
  EXPECT_NEAR(machine.S(0).PsdY, s.PsdY, 1e-12);
  EXPECT_NEAR(machine.M(0).PsdY, m.PsdY, 1e-12);
  EXPECT_NEAR(machine.V.Angle, (0.28 - 0.48) / 1000, 1e-12);
  // At 500, halfway along the 1000, the line from 0.48 to 0.28 stands at 0.48 - 500 * 0.0002 =
  // 0.38.
  EXPECT_NEAR(machine.V.Offset, 0.38, 1e-12);
  // Before the first value, the shafts stand as they are whatever the distances.
  machine.SetDistances(300, NAN, false);
  EXPECT_NEAR(machine.V.Offset, 0.38, 1e-12);
}

TEST(ModelMachineTest, DemoDevicesAreOnTheShaftsOnlyWhileTheDemoMachineLives) {
  ManualClock time;
  FrameLoop frames(time);
  ScriptedHost host;
  DemoSettings settings(frames, host);
  DemoOrvoHol s(11111, UnitType::S, settings);
  s.SetPsdNoiseStd(0);
  s.PsdYVariation.Offset = 3;
  {
    DemoMachine machine(settings, 90);
    machine.GlideTo(0, 0.5);
    // At 0.5 the glide from 90 to 0 is halfway; the 5 below is enough to arrive.
    EXPECT_NEAR(machine.Angle(), 45, 1e-4);
    machine.GlideTo(0, 5);
    machine.Show({});
    EXPECT_NEAR(s.PSDY(0), -0.48, 1e-9);
  }
  EXPECT_NEAR(s.PSDY(0), 3, 1e-9);
  EXPECT_EQ(settings.SInclinometerOffset, 1);
}

}  // namespace Kavrel::Orvo
