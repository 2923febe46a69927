#include "programs/shaft/model/measuring/DetectorValuePairFilter.h"
#include "programs/shaft/model/quality/PointOfMeritScalingProvider.h"
#include "programs/shaft/model/quality/ShaftQualityModel.h"
#include "programs/shaft/model/quality/UncoupledSweepFigureOfMerit.h"
#include "programs/shaft/model/tests/MeasuringFixture.h"

namespace Kavrel::Orvo::Shaft {
namespace {

DetectorValuePair PairAtAngles(double angleM, double angleS, double y = 0) {
  DetectorValuePair pair;
  pair.Unit1value = {.Y = static_cast<float>(y), .Incl = static_cast<float>(angleM), .Type = UnitType::M};
  pair.Unit2value = {.Y = static_cast<float>(y), .Incl = static_cast<float>(angleS), .Type = UnitType::S};
  return pair;
}

// Of aligned shafts, a tenth of a second apart.
std::vector<DetectorValuePair> PairsAtAngles(std::vector<double> const& angles) {
  std::vector<DetectorValuePair> pairs;
  for (double const angle : angles) {
    pairs.push_back(PairAtAngles(angle, angle));
    pairs.back().TimeStamp = QDateTime::fromMSecsSinceEpoch(100 * std::ssize(pairs));
  }
  return pairs;
}

}  // namespace

TEST(MultiPointMeritTest, Figures) {
  using namespace MultiPointFigureOfMerit;
  EXPECT_EQ(GetFigureOfMeritFromAngles({0, 120}), 0);
  EXPECT_NEAR(GetFigureOfMeritFromAngles({0, 120, -120}), 1, 1e-9);
  EXPECT_NEAR(GetFigureOfMeritFromAngles({0, 90, 180, 270}), std::sqrt(2), 1e-9);
  EXPECT_NEAR(GetFigureOfMeritFromAngles({0, 10, 20}), 1.0 / 81, 1e-9);

  EXPECT_EQ(GetOrderFigureOfMerit(PairsAtAngles({10, 50, 90, 80})), 0.9);
  EXPECT_EQ(GetOrderFigureOfMerit(PairsAtAngles({350, 10, 10, 30})), 1);
  EXPECT_EQ(GetOrderFigureOfMerit(PairsAtAngles({10, 10, 30})), 0.9);

  // Six exact points: the statistical figure and the reliability are 2, the others 1.
  auto pairs = PairsAtAngles({0, 60, 120, 180, -120, -60});
  EXPECT_NEAR(GetTotalFigureOfMerit(pairs, {500, 250}), 2, 1e-9);
  EXPECT_NEAR(GetReliabilityFigureOfMerit(pairs, {500, 250, 0.004, 0.001}), 0.4, 1e-9);
  for (auto& pair : pairs) pair.Unit2value.Temperature = 20;
  pairs.back().Unit2value.Temperature = 22;
  EXPECT_NEAR(GetTotalFigureOfMerit(pairs, {1000, 250}), std::exp(-1.4), 1e-9);
  EXPECT_NEAR(GetTotalFigureOfMerit(pairs, {400, 250}), std::exp(-0.14), 1e-9);
}

TEST(MultiPointMeritTest, TheBestNextPointHalvesTheLargestSectorOfThatMeasurement) {
  using MultiPointFigureOfMerit::GetNextPointQuality;
  EXPECT_NEAR(GetNextPointQuality(PairsAtAngles({0, -90}), 225), 1, 1e-9);
  EXPECT_NEAR(GetNextPointQuality(PairsAtAngles({0, 90}), 135), 1, 1e-9);
  EXPECT_NEAR(GetNextPointQuality(PairsAtAngles({0}), 90), std::pow(0.75, 1.5), 1e-9);
}

TEST(MultiPointMeritTest, Scales) {
  using namespace PointOfMeritScalingProvider;
  for (auto const& [from, to] : {std::pair{-3, 0}, {2, 16}, {20, 60}, {50, 75}, {350, 105}, {700, 110}}) {
    EXPECT_NEAR(GetScaledValueGeneral(from), to, 1e-9) << from;
  }
  for (auto const& [from, to] : {std::pair{11, 10}, {37, 50}, {49, 65}, {100, 107}, {150, 110}}) {
    EXPECT_NEAR(GetScaledValueTemperature(from), to, 1e-9) << from;
  }
}

TEST(UncoupledSweepTest, PointQualities) {
  using namespace UncoupledSweepFigureOfMerit;
  EXPECT_NEAR(DataCountToPointQuality(5), 0.1, 1e-6);
  EXPECT_NEAR(DataCountToPointQuality(11), 0.945, 1e-3);
  EXPECT_EQ(DataCountToPointQuality(12), 1);
  EXPECT_EQ(RotationEvennessQuality(0.5), 1);
  EXPECT_NEAR(RotationEvennessQuality(0.75), 0.581, 1e-3);
  EXPECT_EQ(RotationEvennessQuality(0.85), 0.1);
}

TEST(UncoupledSweepTest, FilterPicksWhereTheDetectorsMeet) {
  struct Case {
    int Count;
    double Meeting, Held, Step;
    std::optional<double> Y;  // the samples read their position
  };
  for (auto const& row : {Case{5, 2, 30, 1, 2},
                          {10, 2, 30, -1, 2},
                          {10, 8, 30, 1, {}},
                          {30, 5, 30, 1, {}},
                          {30, 7, 30, 1, 7},
                          {50, 25, 180, 0.2, 25},
                          {10, 4.5, 30, 4, {}},
                          {9, 3, 30, 0.01, 4},
                          {800, 400, 0, 0.1, 400}}) {
    for (bool const isMTurned : {true, false}) {
      SCOPED_TRACE(testing::Message() << row.Count << " samples, meeting at " << row.Meeting);
      std::vector<DetectorValuePair> samples;
      for (int i = 0; i < row.Count; ++i) {
        double const turned = std::remainder(row.Held + (i - row.Meeting) * row.Step, 360);
        double const held = std::remainder(row.Held + (i % 2 ? 0.01 : -0.01), 360);
        samples.push_back(isMTurned ? PairAtAngles(turned, held, i) : PairAtAngles(held, turned, i));
      }
      auto const point = DetectorValuePairFilter::UnCoupledMode(samples, 1);
      ASSERT_EQ(point.has_value(), row.Y.has_value());
      if (!point) continue;
      EXPECT_NEAR(point->Value.SUnit().Y, *row.Y, 1e-3);
      EXPECT_NEAR(std::remainder(point->Value.MUnit().Incl - row.Held, 360), 0, 0.02);
      EXPECT_NEAR(std::remainder(point->Value.SUnit().Incl - row.Held, 360), 0, 0.02);
      EXPECT_EQ(point->Value.UnderlyingDataCount, row.Count);
      EXPECT_EQ(std::ssize(point->RawSamples), std::min(row.Count, 500));
    }
  }
  EXPECT_THROW(DetectorValuePairFilter::UnCoupledMode(PairsAtAngles({1, 2, 3, 4}), 1), std::invalid_argument);

  // Two readings that are far off, just where they meet. The height belongs to the angle.
  std::vector<DetectorValuePair> samples;
  for (int angle = -5; angle <= 5; ++angle)
    samples.push_back(PairAtAngles(angle, 0, angle == 0 || angle == 1 ? 1 : 0.04 * angle));
  auto const turned = DetectorValuePairFilter::UnCoupledMode(samples, 1)->Value.MUnit();
  EXPECT_NEAR(turned.Y, 0.04 * turned.Incl, 1e-6);
  EXPECT_NEAR(turned.Incl, 0, 2);
}

class QualityModelTest : public MeasuringFixture {
 protected:
  ShaftQualityModel& Rate(MeasurementMethod method, std::vector<DetectorValuePair> const& pairs) {
    auto& measurement = *Data.CurrentMeasurement();
    measurement.ValuesCollection().Clear();
    measurement.SetMethod(method);
    measurement.ValuesCollection().AddRange(pairs);
    return measurement.Quality();
  }
  SweepFigureOfMerit const& RateSweep(std::vector<double> const& angles) {
    return Rate(MeasurementMethod::Sweep, PairsAtAngles(angles)).SweepQualityProvider();
  }
};

TEST_F(QualityModelTest, SweepRangeAndDirection) {
  using enum SweepFigureOfMerit::Direction;
  EXPECT_TRUE(std::isnan(RateSweep({0, 90}).RotationAngleQuality()));
  EXPECT_NEAR(RateSweep({165, 180, -165}).RotationAngleQuality(), 33.837, 1e-3);
  EXPECT_EQ(RateSweep({165, 180, -165}).RotationDirection(), Neg);
  EXPECT_EQ(RateSweep({0, -5, -10, -8}).RotationDirection(), Pos);
  EXPECT_EQ(RateSweep({0, -5, -10, -6}).RotationDirection(), PosWithError);
  EXPECT_EQ(RateSweep({0, 2, -2}).RotationDirection(), Unknown);
}

TEST_F(QualityModelTest, SweepSpeedAndTotal) {
  // 90 degrees in 2 s on a cubic that starts and ends at rest: at most 67.5 °/s and 135 °/s².
  std::vector<double> angles;
  for (int i = 0; i <= 20; ++i) angles.push_back(90 * (3 - 2 * i / 20.0) * std::pow(i / 20.0, 2));
  auto const& sweep = RateSweep(angles);
  double const speed = (100 - 0.002 * 67.5 * 67.5 + 100 - 0.0019 * 135 * 135 + 100) / 3;
  EXPECT_NEAR(sweep.SpeedAndEvennessQuality(), speed, 0.01);
  EXPECT_NEAR(sweep.TotalFigureOfMerit(), (65.733 + 100 + 100 + speed + 100) / 5, 0.01);
}

TEST_F(QualityModelTest, TheErrorListPointsAtTheBadValue) {
  auto pairs = PairsAtAngles({0, 45, 90, 135, 180, -135, -90, -45});
  pairs[2].Unit1value.Y = 0.3f;
  auto const& quality = Rate(MeasurementMethod::MultiPoint, pairs);
  // The standard error of M is 0.3 · √(5/56), which leaves 0.697 of the default angle tolerance.
  EXPECT_NEAR(quality.ReliabilityFigureOfMerit(), (60 + (69.7 - 20) / 2) / 1.1, 0.05);
  EXPECT_NEAR(quality.TotalQuality(), (100 + (100 * std::sqrt(std::sqrt(6) * 0.697) - 100) / 50) / 1.1, 0.05);

  auto const errors = quality.ValuesWithOffsetAngleError();
  auto const worst = std::ranges::max(errors, {}, &DetectorValuePairWithOffsetAngleError::AngleError);
  EXPECT_EQ(worst.Index, 3);
  // The fit takes up 3/8 of the error, and one of three points moves the position by 2/3 of the rest.
  EXPECT_NEAR(worst.AngleError, 0.3 * 5 / 8 * 2 / 3 / (200 - 2 * 17), 1e-7);
}

TEST_F(QualityModelTest, PointsAtOneAngleHaveNoQuality) {
  EXPECT_FALSE(Rate(MeasurementMethod::MultiPoint, PairsAtAngles({10, 10, 10})).TotalQuality() > 0);
}

}  // namespace Kavrel::Orvo::Shaft
