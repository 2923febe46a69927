#include <gtest/gtest.h>

#include <cmath>

#include "calculations/geometry/PulvoCalc.h"

namespace Kavrel::Orvo {
namespace {

TEST(PulvoCalc, PlacesThePulleys) {
  struct Case {
    double Psd1, Psd2, Psd3;
    bool IsLeft;
    double Movable, Stationary;
    double Horizontal, Vertical, Offset;
  } const cases[] = {
      {0, 0, 0, true, 0, 0, 0, 0, 0},
      {0, 0.4, 0.4, true, 0, 0, 0.01, 0, 0.4},
      {0, 0.4, 0.4, false, 0, 0, 0.01, 0, 0.4},
      {0, 0.2, -0.2, true, 0, 0, 0, 0.01, 0.2},
      {0, 0.2, -0.2, false, 0, 0, 0, -0.01, 0.2},
      {0, 0.4, 0.4, true, 1, 3, 0.01, 0, 2.4},
      {0, 0.4, 0.4, true, NAN, 3, 0.01, 0, 3.4},
      {0, 1e6, 0.4, true, 0, 0, NAN, NAN, NAN},
      {0, NAN, 0.4, true, 0, 0, NAN, NAN, NAN},
  };
  for (auto const& c : cases) {
    PulvoCalc calc;
    calc.MovableIsLeftOfStationary = c.IsLeft;
    calc.SetDiscThickness(c.Movable, c.Stationary);
    calc.SetPSDValues(c.Psd1, c.Psd2, c.Psd3);
    if (std::isnan(c.Offset)) {
      EXPECT_TRUE(std::isnan(calc.HorizontalAngle()) && std::isnan(calc.VerticalAngle()) && std::isnan(calc.Offset()));
      EXPECT_THROW(calc.GetPSDValues(), NoValuesException);
      continue;
    }
    EXPECT_NEAR(calc.HorizontalAngle(), c.Horizontal, 1e-15);
    EXPECT_NEAR(calc.VerticalAngle(), c.Vertical, 1e-15);
    EXPECT_NEAR(calc.Offset(), c.Offset, 1e-15);
    EXPECT_EQ(calc.GetPSDValues()[1], c.Psd2);
  }
}

TEST(PulvoCalc, CorrectsTheFootThatHasToComeDown) {
  PulvoCalc calc;
  calc.SetPSDValues(0, 0.2, -0.2);
  EXPECT_FALSE(calc.AdjustFoot1());
  EXPECT_TRUE(std::isnan(calc.VerticalAdjustmentFoot1()) && std::isnan(calc.VerticalAdjustmentFoot2()));
  calc.DistanceFeets = 500;
  EXPECT_TRUE(calc.AdjustFoot1());
  EXPECT_NEAR(calc.VerticalAdjustmentFoot1(), -5, 1e-12);
  EXPECT_TRUE(std::isnan(calc.VerticalAdjustmentFoot2()) && std::isnan(calc.HorizontalAdjustmentFoot2()));
  calc.SetPSDValues(0, -0.2, 0.2);
  EXPECT_FALSE(calc.AdjustFoot1());
  EXPECT_NEAR(calc.VerticalAdjustmentFoot2(), -5, 1e-12);
  calc.Reset();
  EXPECT_TRUE(std::isnan(calc.Offset()) && !calc.HaveRequiredDistances());
}

}  // namespace
}  // namespace Kavrel::Orvo
