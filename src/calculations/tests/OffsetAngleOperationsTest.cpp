#include "calculations/shaft/OffsetAngleOperations.h"

#include <gtest/gtest.h>

#include "calculations/shaft/AngleAngle.h"
#include "calculations/shaft/OffsetAngleTransform.h"

namespace Kavrel::Orvo {
namespace {

TEST(OffsetAngleOperations, SumsAndDifferencesGoValueByValue) {
  NotifiedOffsetAngle growth;
  int changes = 0;
  auto const observer = growth.OffsetAngleChanged.Subscribe([&] { ++changes; });
  growth.SetAllValues(0.001, 0.1, 0.002, 0.2);
  EXPECT_EQ(changes, 1);
  EXPECT_EQ(growth.HorizontalAngle(), 0.001);
  EXPECT_EQ(growth.VerticalOffset(), 0.2);

  OffsetAngleOperations frozen(growth);
  EXPECT_EQ(SumOffsetAngle({&growth, &frozen}).VerticalAngle(), 0.004);
  frozen.Add(growth);
  EXPECT_EQ(frozen.VerticalOffset(), 0.4);
  growth.Clear();
  EXPECT_FALSE(growth.IsAssigned());
  frozen.Subtract(frozen);
  EXPECT_EQ(frozen.HorizontalAngle(), 0);
}

TEST(AngleAngle, SplitsTheMisalignmentBetweenBothCouplingPoints) {
  OffsetAngleOperations result;
  result.Set(Direction::V, 0, 0.003);
  result.Set(Direction::H, 5, 0);
  auto const angles = AngleAngle::From(result, 1000);
  EXPECT_EQ(angles.AngleA(Direction::V), 0.003);
  EXPECT_EQ(angles.AngleB(Direction::V), 0);
  EXPECT_NEAR(angles.HorizontalAAngle, std::asin(0.005), 1e-15);
  EXPECT_EQ(angles.HorizontalBAngle, -angles.HorizontalAAngle);
  EXPECT_TRUE(std::isnan(AngleAngle::From(result, 4).HorizontalAAngle));
  EXPECT_TRUE(std::isnan(AngleAngle::From(result, 0).VerticalAAngle));
}

TEST(OffsetAngleTransform, ScalesForTheScreen) {
  EXPECT_EQ(OffsetAngleTransform::SemiLogOffset(0), 0);
  EXPECT_NEAR(OffsetAngleTransform::SemiLogOffset(6), 1, 1e-12);
  EXPECT_NEAR(OffsetAngleTransform::SemiLogAngle(-0.1 / 250), -1, 1e-12);
  EXPECT_TRUE(std::isnan(OffsetAngleTransform::SemiLogAngle(NAN)));
}

}  // namespace
}  // namespace Kavrel::Orvo
