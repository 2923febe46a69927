#include "calculations/shaft/SimpleSoftfootModel.h"

#include <gmock/gmock.h>

#include <stdexcept>

namespace Kavrel::Orvo {
namespace {

using testing::DoubleNear;
using testing::ElementsAre;
using testing::IsNan;

constexpr SoftfootFootName NearFront{SoftfootMachine::Right, SoftFootSide::Near, SoftFootEnd::Front};
constexpr SoftfootFootName NearRear{SoftfootMachine::Right, SoftFootSide::Near, SoftFootEnd::Rear};
constexpr SoftfootFootName FarFront{SoftfootMachine::Right, SoftFootSide::Far, SoftFootEnd::Front};
constexpr SoftfootFootName FarRear{SoftfootMachine::Right, SoftFootSide::Far, SoftFootEnd::Rear};

// The movable machine's first foot is at the stationary measuring plane, so that its value is that reading.
class Softfoot : public testing::Test {
 protected:
  Softfoot() {
    Model.CouplingDistances = {1034, 0};
    Model.Mmachine.DetectorToFirstFootDistance = -1017;
    Model.Mmachine.Feet = {0, 500};
  }
  static SoftfootReading Reading(double y) { return {{y, 17}, {y, 17}}; }
  double Feed(double y, SoftfootFootName foot = NearFront) { return Model.SetLiveValue(Reading(y), foot); }
  void Feed(int count, double y, double noise = 0) {
    for (int i = 0; i < count; ++i) Feed(y + (i % 2 ? noise : 0));
  }
  // Makes the noise at the first foot 0.04.
  void MeasureNoise() {
    double const deviation = 0.02 / 6;
    std::vector<SoftfootReading> const still{Reading(0), Reading(std::sqrt(2) * deviation), Reading(NAN)};
    Model.UpdateDetectorNoiseLevel(still);
  }

  SimpleSoftfootModel Model;
};

TEST_F(Softfoot, ResultIsTwiceTheMovement) {
  EXPECT_EQ(Feed(0), 0);
  EXPECT_NEAR(Feed(0.01), 0.02, 1e-12);
  EXPECT_FALSE(Model.FootMovementDetected(NearFront));
  EXPECT_NEAR(Feed(NAN), 0.02, 1e-12);
  EXPECT_NEAR(Feed(0.03), 0.06, 1e-12);
  EXPECT_TRUE(Model.FootMovementDetected(NearFront));
  EXPECT_FALSE(Model.FootMovementDetected(NearRear));
  EXPECT_NEAR(Model.FootValueLive(SoftfootMachine::Right, SoftFootEnd::Front), 0.03, 1e-12);
}

TEST_F(Softfoot, FollowsAFootThroughLooseningAndTightening) {
  for (double const direction : {1.0, -1.0}) {
    MeasureNoise();
    Feed(5, 0);
    Feed(1, direction * 0.04);
    EXPECT_FALSE(Model.FootMovementDetected(NearFront)) << "a change of twice the noise may be noise";
    for (int i = 1; i <= 10; ++i) Feed(1, direction * 0.05 * i);
    EXPECT_TRUE(Model.FootIsMoving(NearFront));
    EXPECT_FALSE(Model.FootIsStable(NearFront));
    Feed(20, direction * 0.5, 0.01);
    EXPECT_FALSE(Model.FootIsMoving(NearFront));
    EXPECT_TRUE(Model.FootIsStable(NearFront));
    EXPECT_FALSE(Model.FootIsBackAtStartValue(NearFront));
    EXPECT_FALSE(Model.FootIsReturning(NearFront));
    Feed(1, direction * 0.2);
    EXPECT_TRUE(Model.FootIsReturning(NearFront));
    EXPECT_FALSE(Model.FootIsBackAtStartValue(NearFront));
    Feed(1, direction * 0.01);
    EXPECT_TRUE(Model.FootIsBackAtStartValue(NearFront));
    EXPECT_TRUE(Model.FinalizeFootMeasurement(NearFront));
    EXPECT_FALSE(Model.FootMovementDetected(NearFront));
  }
  EXPECT_FALSE(Model.FinalizeFootMeasurement(FarFront));
}

TEST_F(Softfoot, ASlowlyTightenedBoltIsAMovementToo) {
  MeasureNoise();
  Feed(5, 0);
  Feed(20, 0.5);
  EXPECT_FALSE(Model.FootIsMoving(NearFront));
  for (int i = 1; i <= 20; ++i) Feed(0.5 - 0.002 * i);
  EXPECT_TRUE(Model.FootIsMoving(NearFront));
}

TEST_F(Softfoot, IsNotBackBeforeTwentyReadings) {
  Model.UpdateDetectorNoiseLevel(std::vector{Reading(NAN)});
  Feed(1, 0);
  Feed(1, 0.03);
  Feed(19, 0);
  EXPECT_FALSE(Model.FootIsBackAtStartValue(NearFront));
  Feed(1, 0);
  EXPECT_TRUE(Model.FootIsBackAtStartValue(NearFront));
}

TEST_F(Softfoot, AnotherFootStartsAfresh) {
  Feed(1, 0);
  Feed(1, 0.5);
  Feed(0.5, FarFront);
  EXPECT_FALSE(Model.FootMovementDetected(FarFront));
  // Reading the results of all feet leaves the one under test unfinished.
  Model.CalculateFinalFootResults(SoftfootMachine::Right, true);
  EXPECT_NEAR(Feed(0.6, FarFront), 0.2, 1e-12);
}

TEST_F(Softfoot, FinalResultsAreRelativeToTheSmallest) {
  EXPECT_THAT(Model.CalculateFinalFootResults(SoftfootMachine::Right, true), testing::Each(IsNan()));
  Model.UpdateFootFromHistory(NearFront, std::vector{Reading(0), Reading(0.05)});
  Model.UpdateFootFromHistory(NearRear, std::vector{Reading(0.3), Reading(0.32)});
  Model.UpdateFootFromHistory(FarFront, std::vector{Reading(0), Reading(-0.03)});
  EXPECT_TRUE(Model.GetFoot(FarFront).MeasurementFinished);
  auto const near = [](double value) { return DoubleNear(value, 1e-12); };
  EXPECT_THAT(Model.CalculateFinalFootResults(SoftfootMachine::Right, true),
              ElementsAre(near(0.06), near(0), IsNan(), near(0.02)));
  EXPECT_THAT(Model.CalculateFinalFootResults(SoftfootMachine::Right, false),
              ElementsAre(near(0.1), near(0.04), IsNan(), near(0.06)));

  // Stored readings replace a test that was under way.
  for (int i = 0; i < 12; ++i) Feed(0.1 * i, FarRear);
  Model.UpdateFootFromHistory(FarRear, std::vector{Reading(0)});
  EXPECT_FALSE(Model.FootMovementDetected(FarRear));
  EXPECT_EQ(Feed(1, FarRear), 0);
  EXPECT_TRUE(Model.FootIsStable(FarRear));
  EXPECT_THAT(Feed(INFINITY, FarRear), IsNan());

  // A finished foot that is measured again starts over.
  EXPECT_EQ(Feed(7, FarFront), 0);
  Model.ClearAllFeetData(SoftfootMachine::Right);
  EXPECT_TRUE(Model.GetFoot(FarRear).Values.empty());
}

// The measuring planes are 1000 apart, the first one 17 from the coupling.
TEST_F(Softfoot, ShowsTheShaftLineOfTheNewestReading) {
  Model.SetLiveValue({{1, 17, 0.5}, {3, 17, 0.25}}, NearFront);
  EXPECT_NEAR(Model.VerticalAngle(), 0.002, 1e-12);
  EXPECT_NEAR(Model.VerticalOffset(), 1 - 17 * 0.002, 1e-12);
  EXPECT_NEAR(Model.HorizontalAngle(), 0.00075, 1e-12);
  EXPECT_NEAR(Model.HorizontalOffset(), -0.5 - 17 * 0.00075, 1e-12);
}

TEST_F(Softfoot, NeedsTwoFootPairs) {
  Model.Mmachine.Feet = {0};
  EXPECT_THROW(Feed(0), std::logic_error);
  EXPECT_THROW(Model.FootValueLive(SoftfootMachine::Right, SoftFootEnd::Front), std::logic_error);
  EXPECT_TRUE(Model.GetFoot(NearFront).Values.empty());
}

}  // namespace
}  // namespace Kavrel::Orvo
