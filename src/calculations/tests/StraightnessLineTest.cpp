#include <gtest/gtest.h>

#include <Eigen/Dense>
#include <cmath>
#include <random>

#include "calculations/straightness/StraightnessCalculations.h"

namespace Kavrel::Orvo {
namespace {

using enum StraightnessReferenceMode;

// A row whose vertical and horizontal values are the same, with points at 0, 1, 2, … times the step.
struct Row : StraightnessCalculations {
  explicit Row(std::vector<double> const& values, double step = 1) {
    for (double const value : values)
      Append(std::make_shared<StraightnessMeasurementPointSingle>(Next(step), value, value));
  }
  void Append(StraightnessMeasurementPoints::Point const& point) { MeasurementPoints.Add(point); }
  double Next(double step) const { return MeasurementPoints.Count() * step; }
  StraightnessMeasurementPointBase& operator[](int index) { return *MeasurementPoints.Item(index); }
  // The vertical line at a distance.
  double Line(double distance) const { return -ReferenceHandler->GetVerticalReferenceValue(distance, 0); }
};

TEST(StraightnessReferenceHandler, HoldsTheLineThroughReferencePoints) {
  Row row({0.1, 0.25, 0.3}, 500);
  row[0].SetIsReferencePoint(true);
  EXPECT_EQ(row.Line(800), 0.1);
  row[2].SetIsReferencePoint(true);
  EXPECT_DOUBLE_EQ(row.Line(1000), 0.3);
  EXPECT_NEAR(row[1].VerticalValueReferenced(), 0.05, 1e-15);
  row[0].SetVerticalReferenceOffset(0.05);
  EXPECT_DOUBLE_EQ(row.Line(0), 0.15);
  EXPECT_NEAR(row[0].VerticalValueReferenced(), 0, 1e-15);

  // A third drops the oldest.
  row[1].SetIsReferencePoint(true);
  EXPECT_FALSE(row[0].IsReferencePoint());
  EXPECT_TRUE(row[2].IsReferencePoint());
  row[2].SetIsReferencePoint(false);
  EXPECT_EQ(row.ReferenceHandler->ReferencePoint1().get(), &row[1]);
  EXPECT_EQ(row.Line(0), 0.25);
  EXPECT_THROW(row.ReferenceHandler->SwapReferencePoint(row[0], row[2]), std::invalid_argument);
}

TEST(StraightnessReferenceHandler, RestoresTheSavedBestFit) {
  Row row({0, 1, 0});
  row.BestFit.BestFit(ReferenceLineBestFitNegative, BestFitOptimization::PeakToPeak);
  double const line = row.Line(1);
  row[0].SetIsReferencePoint(true);
  EXPECT_EQ(row.Line(1), 0);
  row[0].SetIsReferencePoint(false);
  EXPECT_EQ(row.Line(1), line);
  EXPECT_EQ(row.ReferenceHandler->Mode(), ReferenceLineBestFitNegative);
}

TEST(StraightnessBestFit, PlacesTheLine) {
  struct Case {
    StraightnessReferenceMode Mode;
    double Offset;
  } const cases[] = {{ReferenceLineBestFitAroundZero, 0.5},
                     {ReferenceLineBestFitPositive, 0},
                     {ReferenceLineBestFitNegative, 1},
                     {ReferenceLineBestFitAverage, 1.0 / 3}};
  for (auto const& [mode, offset] : cases) {
    Row row({0, 1, 0});
    row.BestFit.BestFit(mode, BestFitOptimization::PeakToPeak);
    EXPECT_NEAR(row.Line(0), offset, 1e-8);
    EXPECT_NEAR(row.Line(2), offset, 1e-8);
  }
}

TEST(StraightnessBestFit, LeavesOutMissingReadingsWithTheirDistance) {
  for (auto const optimization : {BestFitOptimization::PeakToPeak, BestFitOptimization::LeastSquares}) {
    for (double const missing : {NAN, INFINITY}) {
      Row row({1, missing, 5, 7});
      row.BestFit.BestFit(ReferenceLineBestFitAverage, optimization);
      EXPECT_NEAR(row.Line(0), 1, 1e-7);
      EXPECT_NEAR(row.Line(3), 7, 1e-7);
    }
    Row few({NAN, 4, NAN});
    few.BestFit.BestFit(ReferenceLineBestFitAverage, optimization);
    EXPECT_EQ(few.ReferenceHandler->Mode(), NoReference);
  }
}

TEST(StraightnessBestFit, AgreesWithEigenAndEveryPairOnRandomRows) {
  std::mt19937 random(5);
  std::uniform_real_distribution<double> value(-1, 1);
  for (int round = 0; round < 30; ++round) {
    std::vector<double> values(3 + round % 10);
    for (double& v : values) v = value(random);
    auto const n = static_cast<int>(values.size());
    Eigen::MatrixX2d a(n, 2);
    for (int i = 0; i < n; ++i) a.row(i) << i, 1;
    Eigen::Vector2d const expected = a.colPivHouseholderQr().solve(Eigen::Map<Eigen::VectorXd>(values.data(), n));
    Row row(values);
    row.BestFit.BestFit(ReferenceLineBestFitAverage, BestFitOptimization::LeastSquares);
    EXPECT_NEAR(row.Line(0), expected(1), 1e-9);
    EXPECT_NEAR(row.Line(1), expected(0) + expected(1), 1e-9);

    // The least peak-to-peak is reached by the line through some pair.
    auto const pairs = LineFit::Pair(row.MeasurementPoints.DistancesWithValues(), values);
    auto const every = LineFit::BestReferenceBruteForce(pairs, StraightnessBestReferenceType::Total);
    auto const quick = LineFit::BestReferenceTotal(pairs);
    auto const peakToPeak = [&](LineFit::IndexPair const& pair) {
      return LineFit::EvaluatePeakToPeak(pairs,
                                         (values[pair.second] - values[pair.first]) / (pair.second - pair.first));
    };
    ASSERT_TRUE(every && quick);
    EXPECT_NEAR(peakToPeak(*quick), peakToPeak(*every), 1e-12);
    EXPECT_NEAR(LineFit::EvaluatePeakToPeak(pairs, LineFit::OptimizePeakToPeak(pairs)), peakToPeak(*every), 1e-7);
  }
}

TEST(StraightnessBestFit, FindsTheBestPairOfPoints) {
  Row row({0, 1, 0.2, 0});
  row.Append(std::make_shared<StraightnessMeasurementPointEmpty>(-1));
  row.BestFit.BestVerticalReferences(StraightnessBestReferenceType::AllPositive);
  EXPECT_EQ(row.ReferenceHandler->Mode(), BestVerticalReferencePointsAllPositive);
  EXPECT_EQ(row.ReferenceHandler->ReferencePoint1()->Distance(), 0);
  EXPECT_EQ(row.ReferenceHandler->ReferencePoint2()->Distance(), 3);
  row.BestFit.BestHorizontalReference(StraightnessBestReferenceType::AllNegative);
  EXPECT_EQ(row.ReferenceHandler->Mode(), BestHorizontalReferencePointsAllNegative);
  EXPECT_EQ(row.ReferenceHandler->ReferencePoint1()->Distance(), 1);
  EXPECT_EQ(row.ReferenceHandler->ReferencePoint2()->Distance(), 3);
}

TEST(StraightnessBestFit, SupportsConstrainedAndCustomLines) {
  Row row({0, 1, 0});
  EXPECT_TRUE(row.BestFit.BestConstrainedReferencesExperimental({}, {0}, {}));
  EXPECT_NEAR(row.Line(0), 0, 1e-12);
  EXPECT_FALSE(row.BestFit.BestConstrainedReferencesExperimental({0, 1, 2}, {}, {}));
  EXPECT_FALSE(row.BestFit.BestConstrainedReferencesExperimental({7}, {}, {}));
  EXPECT_EQ(row.ReferenceHandler->Mode(), ReferenceLineBestFitAverage);

  row.BestFit.InitCustomReference({1, 3}, {3, 7}, {0, 0}, {1, 0});
  EXPECT_EQ(row.Line(0), 1);
  EXPECT_EQ(row.Line(1), 3);
  row.BestFit.MoveRefPoint1(-2, 0);
  EXPECT_EQ(row.Line(1), 1);
  EXPECT_EQ(row.Line(3), 7);
  row.BestFit.InitCustomReference();
  EXPECT_EQ(row.Line(1), 0);
  EXPECT_DOUBLE_EQ(StraightnessBestFit::AngleToHorizon({0, 0}, {1, 1}), -45);
}

TEST(StraightnessStatistics, SummarisesARow) {
  Row row({1, 3, 3, NAN});
  EXPECT_EQ(row.Statistics.VerticalValuesBySize().size(), 3u);
  EXPECT_EQ(row.Statistics.VerticalMax(), 3);
  EXPECT_EQ(StraightnessStatistics::StandardDeviation(std::vector<double>{1, 3}), 1);
  EXPECT_EQ(Row({}).Statistics.VerticalPeakToPeak(), 0);
  EXPECT_EQ(Row({2}).Statistics.VerticalAverage(), 2);

  auto const waviness = Row({0, 1, 2.1, 3, 4}).Statistics.VerticalWaviness(1);
  double const expected[] = {0, 0.05, 0.1, 0.05, 0};
  for (int i = 0; i < 5; ++i) EXPECT_NEAR(waviness.at(i), expected[i], 1e-12) << i;
  EXPECT_NEAR(Row({0, 1, 2.1, 3, 4}).Statistics.MaxHorizontalWaviness(1), 0.1, 1e-12);
  EXPECT_FALSE(Row({0, 1, 2}).Statistics.IsWavinessDefined(2));
}

}  // namespace
}  // namespace Kavrel::Orvo
