/*
 * Checks how result icons are chosen and drawn, and how the label and box view models follow a
 * value and its grade. The icon tests either render an image and measure where its ink lies, or
 * compare the names that IconSelector returns. The view model tests set a value, a length, a
 * mirroring or a table and read back icon, scale, grade or brush.
 */
#include <gtest/gtest.h>

#include "calculations/tolerances/ShaftDefaultToleranceTables.h"
#include "foundation/texts/Lexicon.h"
#include "foundation/types/ColorConstants.h"
#include "foundation/units/UnitAndResolutionHandler.h"
#include "gui/controls/results/GradedLabelVM.h"
#include "gui/controls/results/ResultBoxVM.h"
#include "gui/controls/results/ResultIcon.h"
#include "gui/controls/results/ShaftToleranceGradingUtils.h"

namespace Kavrel::Orvo {
namespace {

// The mean row of the ink in one column of a 96 pixel icon; smaller is higher.
double InkRow(QImage const& icon, int x) {
  // Alpha is the weight, so equal ink in rows 40 and 41 gives 40.5. A column without ink gives
  // 0/0, NaN, which fails either comparison in the test below.
  double sum = 0, weight = 0;
  for (int y = 0; y < icon.height(); ++y) {
    sum += y * qAlpha(icon.pixel(x, y));
    weight += qAlpha(icon.pixel(x, y));
  }
  return sum / weight;
}

TEST(ResultIcon, ShowsTheMovableShaftWhereItIs) {
  using enum CalculationType;
  for (CalculationType const kind : {Offset, Angle, Gap}) {
    for (double const value : {1.0, -1.0}) {
      SCOPED_TRACE(testing::Message() << static_cast<int>(kind) << " " << value);
      auto const key = [&](bool isHorizontal) {
        return IconSelector::GetResultBoxIcon(isHorizontal, SignOf(value), kind, ShaftMeasurementType::OffsetAngle);
      };
      // 47.5 is the middle of rows 0 to 95, so the difference is positive for ink above it. The
      // factor folds both signs into one check: for 1 the mean row must be under 44.5, for -1 over
      // 50.5.
      EXPECT_GT((47.5 - InkRow(ResultIconImage(key(true), 96), 84)) * value, 3);
      // Mirrored and seen from above: M is on the left, and plus is down.
      EXPECT_LT((47.5 - InkRow(ResultIconImage(key(true), 96, Qt::black, -1, -1), 11)) * value, -3);
      // A vertical machine has M on top and plus to the right. A quarter turn clockwise makes that "right" and "down".
      QImage const turned = ResultIconImage(key(false), 96).transformed(QTransform().rotate(90));
      // Column 84 of the turned picture was row 11 before the turn, near the top, and its rows
      // were the columns from left to right.
      EXPECT_LT((47.5 - InkRow(turned, 84)) * value, -3);
    }
  }
}

TEST(IconSelector, SpacerShaftsHaveTwoAnglesAndNoOffset) {
  auto const spacer = ShaftMeasurementType::AngleAngle;
  EXPECT_EQ(IconSelector::GetResultBoxIcon(true, Sign::Negative, CalculationType::Offset, spacer), "");
  EXPECT_EQ(IconSelector::GetResultBoxIcon(true, Sign::Positive, CalculationType::Gap, spacer), "SpacerGapUp");
  // On a vertical machine the spacer shaft gets an icon name without "Spacer".
  EXPECT_EQ(IconSelector::GetResultBoxIcon(false, Sign::Positive, CalculationType::Gap, spacer), "GapUpVerticalIcon");
  EXPECT_EQ(IconSelector::ResultIcons(spacer, false, true).first, "SpacerAngleDownMirrored");
  EXPECT_EQ(IconSelector::ResultIcons(ShaftMeasurementType::Angle, true, false).second, "GapDownVerticalIcon");
  EXPECT_TRUE(IconSelector::ResultIconFlipX(true, spacer, false, true, false));
  EXPECT_FALSE(IconSelector::ResultIconFlipX(true, spacer, false, false, true));
}

TEST(IconSelector, ATableOfACardanShaftHasOnlyAngles) {
  auto const columns = IconSelector::TableSymbols(ShaftMeasurementType::Angle, false, true, false);
  // Columns 0 and 2 must have no icon, 1 and 3 the angle. The index is streamed so that a failure
  // names its column.
  for (int i = 0; i < 4; ++i) EXPECT_EQ(columns.IconAt(i), i % 2 == 0 ? "" : "AngleUpIcon") << i;
}

TEST(GradedLabel, TakesItsSignFromTheDisplayedValue) {
  UnitAndResolutionHandler units;
  // Grade 1 below 0.05 in magnitude, otherwise -1; the checks below expect these as "Standard" and
  // "Bad".
  auto const grader = [](double value) { return std::abs(value) < 0.05 ? 1 : -1; };
  OffsetLabelVM offset(units, grader, ShaftToleranceGradingUtils::PrettyGrade, ResultChannel::Horizontal);
  EXPECT_EQ(offset.ResultIcon(), "");  // "---" is not aligned
  // Negative, but too small for the display: the icon must follow the shown zero and not point
  // down.
  offset.SetRealValue(-0.0004);
  EXPECT_EQ(offset.ResultIcon(), "AlignedIcon");
  EXPECT_EQ(offset.ToleranceGrading(), "Standard");
  offset.SetRealValue(-0.4);
  EXPECT_EQ(offset.ResultIcon(), "OffsetDownIcon");
  EXPECT_EQ(offset.ToleranceGrading(), "Bad");
  offset.SetIsMirrored(true);
  EXPECT_EQ(offset.IconScaleY(), -1);

  // 0.02 mm per 100 mm shows as zero, the same angle over a metre does not.
  GapLabelVM gap(units, grader, ShaftToleranceGradingUtils::PrettyGrade, ResultChannel::Vertical, false);
  gap.SetRealValue(0.0002);
  EXPECT_EQ(gap.ResultIcon(), "AlignedIcon");
  // The value itself stays 0.0002; only the length grows, and 0.0002 * 1000 = 0.2 mm is large
  // enough to show.
  gap.SetGapLength(1000);
  EXPECT_EQ(gap.ResultIcon(), "GapUpIcon");
  gap.SetIsMirrored(true);
  EXPECT_EQ(gap.IconScaleY(), 1);
}

TEST(ResultBox, TakesColourAndWordFromItsTable) {
  ResultBoxVM box(ShaftDefaultToleranceTables::All()[1], ResultChannel::Vertical, true);
  int raised = 0;
  // The counter is declared before the subscription, so it outlives the lambda that refers to it.
  auto const subscription = box.SubscribePropertyChanged("ToleranceBrush", [&] { ++raised; });
  box.SetToleranceValue(0);
  EXPECT_EQ(raised, 1);
  EXPECT_EQ(box.ToleranceBrush(), ColorConstants::SignalOrange);
  EXPECT_EQ(box.ToleranceTextKey(), "report_template_minimal");
  box.SetTable(nullptr);
  EXPECT_TRUE(box.NoToleranceColor());
  EXPECT_EQ(box.ToleranceBrush().alpha(), 0);
  // 3 is a grade without a text, and must raise an exception instead of yielding some word.
  EXPECT_THROW(ShaftToleranceGradingUtils::AsString(ShaftToleranceGrading{3}, TestLexicon()), std::out_of_range);
}

}  // namespace
}  // namespace Kavrel::Orvo
