#include "calculations/numerics/Statistics.h"

#include <gtest/gtest.h>

#include <cmath>
#include <limits>
#include <vector>

#include "calculations/numerics/Plane.h"
#include "calculations/numerics/Transforms.h"
#include "foundation/NotifyPropertyChangedBase.h"

namespace Kavrel::Orvo {
namespace {

double const NaN = std::numeric_limits<double>::quiet_NaN();

TEST(Statistics, SummariseReadings) {
  using namespace Statistics;
  struct Case {
    char const* Name;
    double (*Operation)(std::span<double const>);
    std::vector<double> Values;
    double Expected;
  } const cases[] = {
      {"Average", Average, {}, NaN},
      {"Average", Average, {1, 2, 6}, 3},
      {"Median", Median, {}, NaN},
      {"Median", Median, {3, 1, 2}, 2},
      {"Median", Median, {4, 1, 3, 2}, 2.5},
      {"Median", Median, {4, NaN, 3}, NaN},
      {"StandardDeviation", StandardDeviation, {2, 4, 4, 4, 5, 5, 7, 9}, std::sqrt(32.0 / 7)},
      {"StandardDeviation", StandardDeviation, {5}, 0},
      {"StandardDeviation", StandardDeviation, {}, NaN},
      {"PeakToPeak", PeakToPeak, {2, -1, 4}, 5},
      {"PeakToPeak", PeakToPeak, {2, NaN}, NaN},
      {"AvDev", AvDev, {1, 3}, 1},
      {"RMS", RMS, {}, 0},
      {"RMS", RMS, {1, -1}, 1},
      {"RMSEmptyNaN", RMSEmptyNaN, {}, NaN},
      {"Minimum", Minimum, {3}, NaN},
      {"Minimum", Minimum, {3, NaN, 1}, 1},
      {"Maximum", Maximum, {3, NaN, 1}, 3},
      {"Minimum", Minimum, {NaN, NaN}, NaN},
  };
  for (auto const& [name, operation, values, expected] : cases) {
    EXPECT_PRED2(IsSameValue<double>, operation(values), expected) << name << " of " << values.size();
  }
  EXPECT_THROW(AvDev({}), std::invalid_argument);
}

TEST(Transforms, ScaleAndRound) {
  double const rounded[][2] = {{0.15, 0.2}, {1, 2},        {0.5, 1},   {-3, -5},
                               {0, 0.0001}, {7000, 10000}, {NaN, NaN}, {-HUGE_VAL, -HUGE_VAL}};
  for (auto const& [value, expected] : rounded) {
    EXPECT_PRED2(IsSameValue<double>, Transforms::RoundToSemiLog(value), expected) << value;
  }
  EXPECT_DOUBLE_EQ(Transforms::SemiLog(1.718281828459045), 1);
  EXPECT_DOUBLE_EQ(Transforms::SemiLog(-1.718281828459045), -1);
  EXPECT_DOUBLE_EQ(Transforms::SemiLog(6, 7), 1);
  EXPECT_TRUE(std::isnan(Transforms::SemiLog(NaN)));
}

TEST(Plane, HoldsHeights) {
  Plane plane;
  plane.SetPlane(0, 0, 1, 1, 0, 1, 0, 1, 1);
  EXPECT_EQ(plane.C(), 1);
  EXPECT_EQ(plane.GetZ(5, 7), 1);
  plane.SetPlane(0, 0, 0, 1, 0, 1, 0, 1, 0);
  EXPECT_EQ(plane.GetZ(2, 3), 2);
  plane.SetInclinedZPlane(0.1, 0.2, 3);
  EXPECT_DOUBLE_EQ(plane.GetZ(10, 10), 6);
  EXPECT_EQ(plane.XIncline(), 0.1);
  EXPECT_DOUBLE_EQ(plane.GetX(10, 6), 10);
  EXPECT_DOUBLE_EQ(plane.GetY(10, 6), 10);

  // Twice z = x - 1, in another scale.
  Plane other;
  other.SetPlaneCoefficients(Matrix::FromDoubleArray({{-2, 0, 2}}), Matrix::FromDoubleArray({{1, 0, 0}}));
  plane.AddPlane(other);
  EXPECT_DOUBLE_EQ(plane.GetZ(10, 10), 15);
  plane.SetPlane(0, 0, 0, 1, 0, 0, 2, 0, 0);
  EXPECT_FALSE(std::isfinite(plane.GetZ(1, 1)));
}

}  // namespace
}  // namespace Kavrel::Orvo
