/*
 * Exercises straightness points in a row: how they are stored by distance, read against a
 * reference line, updated by live readings and graded by a tolerance. The helpers build readings
 * and points, and the points go into the row inside StraightnessCalculations, which links them to
 * the reference line. A point outside a row still has raw values, but its referenced values throw.
 * The steps of a test build on each other, so the expected numbers depend on the calls before
 * them.
 */
#include <gtest/gtest.h>

#include <cmath>

#include "calculations/straightness/StraightnessCalculations.h"
#include "calculations/straightness/StraightnessMeasurementPointFour.h"
#include "calculations/straightness/StraightnessMeasurementPointTwo.h"
#include "foundation/NotifyPropertyChangedBase.h"

namespace Kavrel::Orvo {
namespace {

using Single = StraightnessMeasurementPointSingle;

StraightnessReading RowReading(double x, double y) {
  auto reading = std::make_shared<StraightnessMeasurementRecord>();
  reading->ValueX = x;
  reading->ValueY = y;
  return reading;
}

std::shared_ptr<Single> Add(StraightnessMeasurementPoints& row, double distance, double value) {
  // The same value serves both directions, so tests that use this helper can expect plain numbers
  // from the vertical values.
  auto point = std::make_shared<Single>(distance, value, value);
  row.Add(point);
  return point;
}

TEST(StraightnessMeasurementPoints, KeepOnePointForEachDistance) {
  StraightnessCalculations calculations;
  auto& row = calculations.MeasurementPoints;
  int changes = 0;
  auto const subscription = row.MeasurementPointsChanged.Subscribe([&] { ++changes; });

  // Added out of order on purpose: the row has to sort by distance, so 0 comes before 1000 in the
  // lists below.
  auto const last = Add(row, 1000, 1);
  auto const first = Add(row, 0, 5);
  row.AddDistance(1500);
  EXPECT_EQ(row.Distances(), (std::vector<double>{0, 1000, 1500}));
  // The bare distance 1500 counts for the table size but has no values yet.
  EXPECT_EQ(row.DistancesWithValues(), (std::vector<double>{0, 1000}));
  EXPECT_EQ(row.TableSize(), 1500);
  EXPECT_EQ(changes, 3);
  EXPECT_THROW(row.AddDistance(0), std::invalid_argument);

  // The new point takes over the reference line.
  first->SetIsReferencePoint(true);
  first->SetVerticalReferenceOffset(0.5);
  // The flag and the offset of 0.5 pass from the replaced point to the new one. The line then runs
  // at 2 + 0.5 = 2.5, so the point with value 1 reads 1 - 2.5 = -1.5, while the reference point
  // itself reads 0.
  auto const second = Add(row, 0, 2);
  EXPECT_TRUE(second->IsReferencePoint());
  EXPECT_FALSE(first->IsReferencePoint());
  EXPECT_EQ(second->VerticalReferenceOffset(), 0.5);
  EXPECT_EQ(first->VerticalReferenceOffset(), 0);
  EXPECT_EQ(second->VerticalValueReferenced(), 0);
  EXPECT_EQ(last->VerticalValueReferenced(), -1.5);
  EXPECT_EQ(row.GetMeasurementPointHistoryAt(0), (std::vector<StraightnessMeasurementPoints::Point>{first}));

  // An empty point leaves no history.
  Add(row, 1500, 1);
  EXPECT_EQ(row.HistoryPointsCount(), 1);

  EXPECT_THROW(row.AlterDistance(1000, 0), std::invalid_argument);
  // The point moves from index 0 to index 2, behind 1000 and 1500, and takes its history along.
  // The call before it throws because 0 is occupied.
  row.AlterDistance(0, 2000);
  EXPECT_EQ(row.GetMeasurementPointIndex(*second), 2);
  EXPECT_EQ(row.GetMeasurementPointHistoryAt(2).size(), 1u);
  EXPECT_EQ(row.GetMeasurementPointAtDistance(2000), second);
  EXPECT_THROW(row.GetMeasurementPointAtDistance(0), std::out_of_range);

  // The history at 2000 now holds both earlier points. Removing the current point drops that
  // history too, and as it carried the reference, the mode falls back to NoReference.
  Add(row, 2000, 3);
  EXPECT_EQ(row.HistoryPointsCount(), 2);
  row.Remove(row.Item(2));
  EXPECT_EQ(row.HistoryPointsCount(), 0);
  EXPECT_EQ(calculations.ReferenceHandler->Mode(), StraightnessReferenceMode::NoReference);

  // Points without a distance share one position.
  Add(row, NAN, 1);
  Add(row, NAN, 2);
  EXPECT_EQ(row.Count(), 3);
  // The second NaN point replaced the first, and it sorts before the numbers: 2, then the values
  // at 1000 and 1500.
  EXPECT_EQ(row.VerticalRawValues(), (std::vector<double>{2, 1, 1}));
}

TEST(StraightnessMeasurementPoints, ForgetTheOldLineWhenCleared) {
  StraightnessCalculations calculations;
  for (double const distance : {0, 1, 2}) Add(calculations.MeasurementPoints, distance, 7);
  calculations.BestFit.BestFit(StraightnessReferenceMode::ReferenceLineBestFitAverage,
                               BestFitOptimization::LeastSquares);
  EXPECT_EQ(calculations.MeasurementPoints.VerticalValues(), (std::vector<double>{0, 0, 0}));
  calculations.Clear();
  // If the fitted line at 7 survived the clearing, this point would read 1 - 7 = -6.
  EXPECT_EQ(Add(calculations.MeasurementPoints, 0, 1)->VerticalValueReferenced(), 1);
}

TEST(StraightnessMeasurementPoints, PointsNeedARow) {
  auto const point = std::make_shared<Single>(0, 1, 2);
  // The third constructor argument is the horizontal value, which ends up in ValueX.
  EXPECT_EQ(point->MeasurementRecords().front()->ValueX, 2);
  EXPECT_THROW(point->VerticalValueReferenced(), std::logic_error);
  EXPECT_THROW(point->SetIsReferencePoint(true), std::logic_error);
  EXPECT_THROW(point->CheckVerticalTolerances(), std::logic_error);
}

TEST(StraightnessMeasurementPoints, FollowReadingsAtOppositePositions) {
  StraightnessMeasurementPointTwo two(0);
  two.SetRecord6(RowReading(1, 2));
  EXPECT_FALSE(two.HasValues());
  two.SetRecord12(RowReading(3, 8));
  // Half the difference between the opposite readings: (1 - 3) / 2 = -1 horizontally and (2 - 8) /
  // 2 = -3 vertically. One reading alone gives no values.
  EXPECT_EQ(two.HorizontalRawValue(), -1);
  EXPECT_EQ(two.VerticalRawValue(), -3);
  two.SetLiveAt6(RowReading(1.5, 2.5));
  // A live reading adds its full change since the record, not half of it: -1 + (1.5 - 1) = -0.5.
  EXPECT_EQ(two.HorizontalRawValue(), -0.5);
  EXPECT_EQ(two.VerticalRawValue(), -2.5);
  two.SetLiveAt12(RowReading(3.5, 8.5));
  // At 12 the change counts with the opposite sign, and it replaces the live change at 6: -1 -
  // (3.5 - 3) = -1.5.
  EXPECT_EQ(two.HorizontalRawValue(), -1.5);
  EXPECT_EQ(two.LiveMode(), MultiPointLiveMode::LiveVertical);
  EXPECT_THROW(two.SetLiveAt3(RowReading(0, 0)), std::logic_error);
  two.ClearLive();
  EXPECT_EQ(two.VerticalRawValue(), -3);
  two.SetRecord6(RowReading(3, 8));
  EXPECT_EQ(two.VerticalRawValue(), 0);
  // A new record at the same position replaces the old one.
  EXPECT_EQ(two.MeasurementRecords().size(), 2u);

  StraightnessCalculations calculations;
  auto const four = std::make_shared<StraightnessMeasurementPointFour>(0);
  calculations.MeasurementPoints.Add(four);
  four->SetRecord3(RowReading(0, 1));
  four->SetRecord9(RowReading(0, 5));
  // At 3 and 9 the horizontal value comes from ValueY: (5 - 1) / 2 = 2.
  EXPECT_EQ(four->HorizontalRawValue(), 2);
  EXPECT_EQ(four->VerticalValueReferenced(), 0);
  // Without a record at 6 there is nothing to compare a live reading with, so the point does not
  // go live.
  four->SetLiveAt6(RowReading(0, 1));
  EXPECT_EQ(four->LiveMode(), MultiPointLiveMode::NotLive);
  four->SetRecord6(RowReading(0, 6));
  four->SetRecord12(RowReading(0, 2));
  EXPECT_EQ(four->VerticalRawValue(), 2);
  four->SetLiveAt6(RowReading(0, 7));
  EXPECT_EQ(four->VerticalRawValue(), 3);
  four->SetLiveAt12(RowReading(0, 3));
  EXPECT_EQ(four->VerticalRawValue(), 1);
  // The horizontal pair follows the same signs: 3 counts negatively, 2 - (2 - 1) = 1, and 9
  // positively, 2 + (6 - 5) = 3.
  four->SetLiveAt3(RowReading(0, 2));
  EXPECT_EQ(four->HorizontalRawValue(), 1);
  four->SetLiveAt9(RowReading(0, 6));
  EXPECT_EQ(four->HorizontalRawValue(), 3);
  EXPECT_EQ(four->LiveMode(), MultiPointLiveMode::LiveHorizontalVertical);
  four->ClearAll();
  EXPECT_EQ(four->HorizontalRawValue(), 0);
  EXPECT_TRUE(four->MeasurementRecords().empty());
}

TEST(StraightnessTolerance, ChecksValues) {
  using Kind = StraightnessTolerance::KindOfTolerance;
  using enum ToleranceResult;
  struct FixedLength : ITableSizeProvider {
    double Length = 0;
    double TableSize() const override { return Length; }
  } row;
  StraightnessTolerance tolerance;
  // Limits passed to the check have no effect until the tolerances are switched on.
  EXPECT_EQ(tolerance.CheckTolerance(-1, 1, 0), NotSet);
  tolerance.SetTolerancesSet(true);

  struct Case {
    Kind Kindof;
    double Length;
    std::optional<double> Low, High;
    double Value;
    ToleranceResult Expected;
  } const cases[] = {
      {Kind::ISO1, 500, {}, {}, 0.005, Within},      {Kind::ISO1, 500, {}, {}, 0.0051, Outside},
      {Kind::ISO2, 500, {}, {}, -0.005, Within},     {Kind::ISO2, 500.1, {}, {}, 0.0075, Within},
      {Kind::ISO1, 2000.5, {}, {}, 0, Invalid},      {Kind::ISO1, 0, {}, {}, NAN, Outside},
      {Kind::Custom, 0, -0.05, 0.05, 0.05, Outside}, {Kind::Custom, 0, -0.05, 0.05, 0.049, Within},
      {Kind::Custom, 0, -0.05, {}, 7, Within},       {Kind::Custom, 0, {}, 0.05, 7, Outside},
      {Kind::Custom, 0, {}, 0.05, NAN, Outside},     {Kind::Custom, 0, {}, {}, 0, NotSet},
  };
  // The tolerance asks the provider for the length at each check, so changing row.Length is enough
  // for the next case. In the cases, the ISO limit itself is still within (0.005 at length 500),
  // whereas a custom upper limit is already outside.
  tolerance.SizeProvider = &row;
  for (auto const& [kind, length, low, high, value, expected] : cases) {
    tolerance.SetKindof(kind);
    row.Length = length;
    EXPECT_EQ(tolerance.CheckTolerance(low, high, value), expected) << length << " " << value;
  }

  int changes = 0;
  auto const subscription = tolerance.TolerancesChanged.Subscribe([&] { ++changes; });
  // Two changes while suspended lead to a single notification on release.
  tolerance.SetSuspendUpdates(true);
  tolerance.SetLowerVerticalTolerance(-1);
  tolerance.SetUpperVerticalTolerance(1);
  EXPECT_EQ(changes, 0);
  tolerance.SetSuspendUpdates(false);
  EXPECT_EQ(changes, 1);
  EXPECT_EQ(tolerance.CheckVerticalTolerances(0.5), Within);
  // Just the vertical limits were set, so the horizontal check has nothing to compare with.
  EXPECT_EQ(tolerance.CheckHorizontalTolerances(0.5), NotSet);
}

}  // namespace
}  // namespace Kavrel::Orvo
