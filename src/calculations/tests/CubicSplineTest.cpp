#include "calculations/numerics/CubicSpline.h"

#include <gtest/gtest.h>

#include <cmath>

namespace Kavrel::Orvo {

TEST(CubicSplineTest, ReproducesACubicAlsoOutsideItsPoints) {
  auto const value = [](double x) { return 2 - x + 0.5 * x * x - 0.25 * x * x * x; };
  auto const slope = [](double x) { return -1 + x - 0.75 * x * x; };
  for (std::vector<double> const& knots : {std::vector{-1.0, 4.0}, std::vector{-1.0, -0.5, 1.0, 1.1, 4.0}}) {
    std::vector<double> values;
    for (double const x : knots) values.push_back(value(x));
    CubicSpline const spline(knots, values, slope(-1), slope(4));
    for (double const x : {-2.0, -1.0, 0.3, 1.0, 1.05, 3.0, 4.0, 6.0}) {
      EXPECT_NEAR(spline.At(x).Value, value(x), 1e-9) << x;
      EXPECT_NEAR(spline.At(x).FirstDerivative, slope(x), 1e-9) << x;
      EXPECT_NEAR(spline.At(x).SecondDerivative, 1 - 1.5 * x, 1e-9) << x;
    }
  }
}

TEST(CubicSplineTest, RefusesPointsThatDoNotRise) {
  EXPECT_THROW(CubicSpline({1}, {1}), std::invalid_argument);
  EXPECT_THROW(CubicSpline({0, 1, 1}, {0, 1, 2}), std::invalid_argument);
  EXPECT_THROW(CubicSpline({0, NAN, 2}, {0, 1, 2}), std::invalid_argument);
}

}  // namespace Kavrel::Orvo
