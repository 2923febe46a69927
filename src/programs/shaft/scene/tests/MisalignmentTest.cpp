#include <gtest/gtest.h>

#include <QtMath>

#include "programs/shaft/scene/misalignment/ShaftMachineRotator.h"
#include "programs/shaft/scene/tests/Rows.h"

namespace Kavrel::Orvo::Shaft {
namespace {

// 6 mm are drawn as one scene unit.
double Drawn(double value) { return std::copysign(std::log(1 + std::abs(value)) / std::log(7), value); }

// How far up, or towards 3 o'clock, the shaft is at x.
float LevelAt(Pose const& motion, Direction plane, float x) {
  QVector3D const a = motion.Map({0, 0, 0}), b = motion.Map({1, 0, 0});
  QVector3D const at = a + (b - a) * (x - a.x()) / (b.x() - a.x());
  EXPECT_NEAR(plane == Direction::V ? at.z() : at.y(), 0, 1e-4) << "moved in the other plane";
  return plane == Direction::V ? at.y() : at.z();
}

TEST(Misalignment, TheOuterFeetAreDrawnAtTheirValues) {
  for (Direction const plane : Directions) {
    for (bool const isMirrored : {false, true}) {
      for (int const feet : {2, 4, 6}) {
        for (auto const& [first, last] : {std::pair{0.4, 0.4}, {-0.4, -0.4}, {0.1, -0.3}, {-0.07, 0.17}}) {
          ShaftSetupArranger const row = RowOf(KeysOf(std::vector(3, TrainItemType::GenericMachine), feet), isMirrored);
          std::vector<double> values(feet, 0);
          values.front() = first;
          values.back() = last;
          QList<Pose> const motions = RotateTrain(row, plane, std::vector(3, MachineValues{.Feet = values}), 1);
          for (int const slot : {0, 2, 4}) {
            EXPECT_NEAR(LevelAt(motions[slot], plane, row[slot].Feet().first().x()), Drawn(first), 1e-4);
            EXPECT_NEAR(LevelAt(motions[slot], plane, row[slot].Feet().last().x()), Drawn(last), 1e-4);
          }
        }
      }
    }
  }
}

TEST(Misalignment, ShaftEndsStandInForFeetWithoutValues) {
  ShaftSetupArranger const row = RowOf(TrainKeys(3));
  auto const x = [&](int slot, char const* name) { return row[slot].Points[name].x(); };
  QList<Pose> const motions = RotateTrain(row, Direction::V,
                                          {{.Feet = {0.2}, .RightEnd = -0.1},
                                           {.Feet = {0.3, NAN}, .LeftEnd = 0.5, .RightEnd = -0.2},
                                           {.Angle = 0.001, .Offset = 0.1, .LeftEnd = 0.6}},
                                          0.5);
  EXPECT_NEAR(LevelAt(motions[0], Direction::V, x(0, "F1")), Drawn(0.2) / 2, 1e-4);
  EXPECT_NEAR(LevelAt(motions[0], Direction::V, x(0, "RightShaft")), Drawn(-0.1) / 2, 1e-4);
  EXPECT_NEAR(LevelAt(motions[2], Direction::V, x(2, "LeftShaft")), Drawn(0.5) / 2, 1e-4);
  EXPECT_NEAR(LevelAt(motions[2], Direction::V, x(2, "RightShaft")), Drawn(-0.2) / 2, 1e-4);
  // Angle and offset alone are not scaled.
  EXPECT_NEAR(LevelAt(motions[4], Direction::V, x(4, "LeftShaft")), Drawn(0.6), 1e-4);
  EXPECT_GT(LevelAt(motions[4], Direction::V, x(4, "F2")), Drawn(0.6));
  EXPECT_EQ(RotateTrain(row, Direction::V, std::vector<MachineValues>(3), 1), QList<Pose>(5));
}

TEST(Misalignment, AnglesAreExaggeratedUpTo45Degrees) {
  ShaftSetupArranger const row = RowOf(TrainKeys(2));
  float const end = row[2].Points["LeftShaft"].x();
  for (auto const& [angle, offset, degrees, shift] :
       {std::tuple{0.01, 0.05, 13.14, 0.0251}, {-0.01, double(NAN), -13.14, 0.0}, {NAN, -6, 0, -1}, {9, 0, 45, 0}}) {
    for (Direction const plane : Directions) {
      Pose const motion = RotateNoLock(row[2], plane, angle, offset, true);
      EXPECT_NEAR(LevelAt(motion, plane, end), shift, 1e-3);
      EXPECT_NEAR(qRadiansToDegrees(std::atan(LevelAt(motion, plane, end + 1) - shift)), degrees, 0.01);
    }
  }
}

TEST(Misalignment, ASpacerShaftMeetsBothMachines) {
  ShaftSetupArranger const row = RowOf(TrainKeys(2, 2, TrainItemType::SpacerShaft));
  for (Direction const plane : Directions) {
    QList<Pose> const motions = RotateTrain(row, plane, {{.Feet = {-1, -1}}, {.Feet = {6, 6}}}, 1);
    EXPECT_NEAR(LevelAt(motions[1], plane, row[0].Points["RightShaft"].x()), Drawn(-1), 1e-4);
    EXPECT_NEAR(LevelAt(motions[1], plane, row[2].Points["LeftShaft"].x()), 1, 1e-4);
  }
}

TEST(Misalignment, TheScaleLimitsOffsetAndSlope) {
  ShaftSetupArranger const row = RowOf(TrainKeys(2));
  float const span = row[2].Points["F2"].x() - row[2].Points["F1"].x();
  auto const scale = [&](double first, double last) {
    return GetOffsetAngleScaleFactor(row, {{}, {.Feet = {first, last}}});
  };
  EXPECT_EQ(scale(0, 0), 1);
  EXPECT_EQ(scale(NAN, NAN), 1);
  EXPECT_EQ(scale(6, 6), 1);
  EXPECT_NEAR(scale(-342, -342), 0.5, 1e-5);  // 7³ − 1 is three units
  EXPECT_NEAR(scale(-6, 6), 0.8 * span / 2, 1e-5);
}

TEST(Misalignment, AdjustingKeepsTheScaleAndIgnoresJitter) {
  ShaftSetupArranger const row = RowOf(TrainKeys(2));
  ShaftMachineRotator rotator;
  auto const level = [&](double value) {
    return LevelAt(rotator.Rotate(row, Direction::V, {{}, {.Feet = {value, value}}})[2], Direction::V, 0);
  };
  EXPECT_NEAR(level(342), 1.5, 1e-4);
  rotator.DoScale = false;
  float const shown = level(6);
  EXPECT_NEAR(shown, 0.5, 1e-4);
  EXPECT_EQ(level(6.01), shown);
}

}  // namespace
}  // namespace Kavrel::Orvo::Shaft
