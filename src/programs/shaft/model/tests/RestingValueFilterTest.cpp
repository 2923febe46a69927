#include "programs/shaft/model/measuring/RestingValueFilter.h"

#include <gtest/gtest.h>

#include <random>

namespace Kavrel::Orvo::Shaft {
namespace {

// The detectors rest for 10 s, and then something happens. The value is the time.
struct RestingCase {
  char const* Name;
  struct Step {
    double Seconds;
    double TurnS, TurnM;  // degrees a second; NaN while the beams do not meet
  };
  std::vector<Step> Steps;
  double Earliest, Latest;  // the value that counts, in seconds after the first step began
  bool AreCoupled = true;
  double Noise = 0;  // degrees
};

double const Gap = NAN;
std::vector<RestingCase> const RestingCases{
    {"Rest", {{2, 0, 0}}, 1.4, 1.7},
    {"TurnedAway", {{3, 30, 30}}, -0.5, 0.05},
    {"TurnedAwaySlowly", {{3, 2, 2}}, -0.5, 1.3},
    {"TurnedToANewPlace", {{1, 30, 30}, {1.5, 0, 0}}, 2, 2.2},
    {"TakenOff", {{3, 0, 15}}, -0.5, 0.1},
    {"TakenOffSlowly", {{8, 0, 0.8}}, -0.5, 1.6},
    {"CoveredThenInAMovingHand", {{0.6, Gap, Gap}, {0.5, 0, 20}, {0.5, 0, -35}, {0.5, 0, 10}}, -0.5, 0},
    {"HeldStill", {{0.5, 0, 20}, {1.5, 0, 0}}, -0.5, 0.1},
    {"HeldStillBehindAGap", {{0.5, 0, 20}, {1, Gap, Gap}, {2.5, 0, 0}}, -0.5, 0.1},
    {"HeldThereBehindALongGap", {{0.5, 0, 20}, {0.3, 0, 0}, {3, Gap, Gap}, {1.5, 0, 0}}, -0.5, 0.1},
    {"MountedAtANewAngle", {{0.5, 0, 20}, {4, 0, 0}}, 3.9, 4.2},
    {"AtTheOldAngleInAPassingHand", {{0.5, 0, 20}, {1, 0, -10}, {0.5, 0, -20}}, -0.5, 0.1},
    {"TurnedAloneWithUncoupledShafts", {{0.5, 0, 20}, {1.5, 0, 0}}, 1.4, 1.7, false},
    {"ArmInTheBeam", {{3, Gap, Gap}, {1, 0, 0}}, 3.4, 3.7},
    {"TurnedBehindALongGap", {{0.5, 10, 10}, {60, Gap, Gap}, {1.5, 0, 0}}, 61.4, 61.7},
    {"ABlowThatShakesTheSensors", {{0.05, 120, 120}, {0.05, -120, -120}, {0.7, 0, 0}}, 0.3, 0.5},
    {"ABlowInTheCouplingsPlay", {{0.05, 0, 50}, {1.5, 0, 0}}, 1, 1.2},
    {"Vibrations", {{4, 0, 0}}, 2.5, 3.7, true, 1},
    {"TurnedAwayFromVibrations", {{3, 30, 30}}, -1.5, 0.15, true, 0.5},
};

class RestingValueFilterTest : public testing::TestWithParam<RestingCase> {};

TEST_P(RestingValueFilterTest, KeepsTheLastValueAtRest) {
  constexpr double Interval = 0.05;
  RestingValueFilter<double> filter(GetParam().AreCoupled);
  std::mt19937 random(1);
  std::normal_distribution noise(0.0, 1.0);
  double time = -10, s = 179, m = -178;  // near the border of the range
  double spot = 0;                       // a hand moves it
  auto const run = [&](RestingCase::Step const& step) {
    for (double const end = time + step.Seconds - Interval / 2; time < end; time += Interval) {
      if (std::isnan(step.TurnS)) continue;
      s += step.TurnS * Interval;
      m += step.TurnM * Interval;
      if (step.TurnM != step.TurnS) spot += Interval;
      double const shaken = GetParam().Noise * noise(random);
      filter.Add(time, {std::remainder(s + shaken, 360), std::remainder(m + shaken, 360)}, {0, spot}, time);
    }
  };
  run({10, 0, 0});
  for (auto const& step : GetParam().Steps) run(step);
  EXPECT_GE(filter.Last().value(), GetParam().Earliest);
  EXPECT_LE(filter.Last().value(), GetParam().Latest);
}

INSTANTIATE_TEST_SUITE_P(, RestingValueFilterTest, testing::ValuesIn(RestingCases),
                         [](auto const& current) { return current.param.Name; });

TEST(RestingValueFilter, WithoutAnglesEachValueCounts) {
  RestingValueFilter<int> filter(true);
  for (int value : {1, 2, 3}) {
    filter.Add(value * 0.1, {NAN, NAN}, {0, 0}, value);
    EXPECT_EQ(filter.Last(), value);
  }
}

TEST(RestingValueFilter, TakenOffBeforeItHasRestedLongEnough) {
  RestingValueFilter<double> filter(true);
  for (double time = 0; time < 1.4; time += 0.05) filter.Add(time, {0, 0}, {0, 0}, time);
  for (double time = 5; time < 7.5; time += 0.05) filter.Add(time, {0, 27}, {0, 0}, time);
  EXPECT_FALSE(filter.Last());
}

// The shafts are at rest, but a strong filter still shows the turn.
TEST(RestingValueFilter, AFilteredValueThatIsLateDoesNotCount) {
  RestingValueFilter<double> filter(true);
  for (double angle = 20; angle > 1.1; angle *= 0.97)
    filter.Add(-std::log(angle), {0, 0}, {0, 0}, angle, {angle, angle});
  EXPECT_FALSE(filter.Last());
}

// With a slow radio; after a pause there is no median yet.
TEST(RestingValueFilter, AReadingThatIsFarOffDoesNotCount) {
  RestingValueFilter<int> filter(true);
  for (int i = 0; i < 10; ++i) filter.Add(i * 0.65, {0, 0}, {i == 8 ? 1.0 : 0.0, 0}, i);
  EXPECT_LT(filter.Last(), 8);
}

TEST(RestingValueFilter, ShaftsThatOnlyPassHaveNoValue) {
  RestingValueFilter<int> filter(true);
  for (int i = 0; i < 40; ++i) filter.Add(i * 0.05, {i * 0.25, i * 0.25}, {0, 0}, i);
  EXPECT_FALSE(filter.Last());
}

}  // namespace
}  // namespace Kavrel::Orvo::Shaft
