#include <gtest/gtest.h>

#include <Eigen/Dense>
#include <cmath>
#include <functional>
#include <random>

#include "calculations/geometry/FlatnessStatistics.h"
#include "calculations/geometry/ReferencePlaneFunction.h"
#include "calculations/geometry/TwistCalc.h"
#include "calculations/tests/PlainBestReference.h"

namespace Kavrel::Orvo {
namespace {

using enum BestReferenceMode;

struct GridPoint : IReferencePlanePoint {
  GridPoint(ReferencePlane const& plane, SurfacePoint const& at) : Plane(plane), At(at) {}
  double X() const override { return At.X; }
  double Y() const override { return At.Y; }
  double Z() const override { return At.Z; }
  double Value() const override { return Plane.GetValue(*this); }

  ReferencePlane const& Plane;
  SurfacePoint At;
};

struct Surface {
  explicit Surface(std::vector<SurfacePoint> const& points) {
    for (auto const& point : points) Points.push_back(std::make_shared<GridPoint>(Reference, point));
  }
  FlatnessStatistics Statistics() const { return FlatnessStatistics(Points); }

  ReferencePlane Reference;
  std::vector<FlatnessPoint> Points;
};

std::vector<SurfacePoint> const Corners = {{0, 0, 0}, {2, 0, 0}, {0, 2, 0}, {2, 2, 1}};

TEST(BestReference, FindsThreePoints) {
  struct Case {
    BestReferenceMode Mode;
    ReferenceTriple Expected;
  } const cases[] = {{Global, {2, 1, 0}},
                     {GlobalRMS, {2, 1, 0}},
                     {Negative, {3, 1, 0}},
                     {NegativeRMS, {3, 1, 0}},
                     {Positive, {2, 1, 0}}};
  for (auto const& [mode, expected] : cases) EXPECT_EQ(FindBestReference(Corners, mode), expected);

  ReferenceTriple const none = {-1, 0, 0};
  EXPECT_EQ(FindBestReference({{0, 0, 1}, {1, 0, 2}, {2, 0, 4}}, Global), none);
  EXPECT_EQ(FindBestReference({{0, 0, NAN}, {1, 0, 2}, {1, 1, INFINITY}, {0, 1, 3}}, Global), none);
  auto withGap = Corners;
  withGap.insert(withGap.begin() + 1, {1, 1, NAN});
  EXPECT_EQ(FindBestReference(withGap, NegativeRMS), (ReferenceTriple{4, 2, 0}));
}

// Any three corners of a frame are equally good: the fourth is low by the same height.
TEST(BestReference, DoesNotDependOnTheSizeOfAFrame) {
  for (int length = 1; length < 3000; length += 7) {
    for (double const twist : {-0.48, -0.482, 0.48}) {
      std::vector<SurfacePoint> const frame = {{0, 0, 0}, {1.0 * length, 0, 0}, {0, 1, 0}, {1.0 * length, 1, twist}};
      EXPECT_EQ(FindBestReference(frame, Negative), (ReferenceTriple{twist < 0 ? 2 : 3, 1, 0})) << length;
    }
  }
}

TEST(BestReference, EqualsTheResultOfThePlainSearch) {
  std::mt19937 random(2);
  std::normal_distribution<double> noise(0, 0.02);
  for (int round = 0; round < 12; ++round) {
    std::vector<SurfacePoint> surface;
    for (int i = 0; i < 25; ++i) {
      double const x = i % 5 * 100, y = i / 5 * 100;
      // Tilted, bent, and in steps that make many planes equally good.
      double const z = 0.001 * x + (round % 2) * 1e-6 * x * y + noise(random);
      surface.push_back({x, y, round % 3 ? z : std::round(z * 50) / 50});
    }
    for (auto const mode : {Negative, Positive, Global, NegativeRMS, PositiveRMS, GlobalRMS}) {
      EXPECT_EQ(FindBestReference(surface, mode), PlainBestReference(surface, mode)) << round;
    }
  }
}

TEST(ReferencePlane, FitsPlanes) {
  std::vector<SurfacePoint> tilted;
  for (int i = 0; i < 9; ++i) tilted.push_back({i % 3 + 0.0, i / 3 + 0.0, 0.1 * (i % 3) + 0.2 * (i / 3)});
  tilted.push_back({5, 5, NAN});
  Surface surface(tilted);
  EXPECT_THROW(surface.Reference.BestFitMode(), std::logic_error);
  EXPECT_EQ(surface.Statistics().Max(), 0.1 * 2 + 0.2 * 2);
  for (auto const mode : {BestFitMode::ZeroCentered, BestFitMode::Positive, BestFitMode::Negative,
                          BestFitMode::AverageCentered, BestFitMode::LeastSquares}) {
    surface.Reference.SetBestFit(surface.Points, mode);
    EXPECT_EQ(surface.Reference.BestFitMode(), mode);
    EXPECT_LT(surface.Statistics().PeakToPeak(), 1e-6);
    EXPECT_NEAR(surface.Statistics().Average(), 0, 1e-6);
  }
  surface.Reference.SetBestFit(surface.Points, BestFitMode::Positive);
  EXPECT_NEAR(surface.Statistics().Min(), 0, 1e-15);
  surface.Reference.SetBestFit(surface.Points, BestFitMode::None);
  EXPECT_EQ(surface.Reference.Mode(), ReferencePlaneMode::NoReference);

  Surface line({{0, 0, 1}, {0.1, 0.3, 2}, {0.7, 2.1, 4}});
  EXPECT_THROW(line.Reference.SetBestFit(line.Points, BestFitMode::LeastSquares), SingularMatrixException);
  line.Reference.SetBestReference(line.Points, Global);
  EXPECT_EQ(line.Reference.Mode(), ReferencePlaneMode::NoReference);
  EXPECT_TRUE(std::isnan(FlatnessStatistics({}).Max()) && std::isnan(FlatnessStatistics({}).RMS()));
}

TEST(ReferencePlane, AgreesWithEigenOnRandomSurfaces) {
  std::mt19937 random(4);
  std::uniform_real_distribution<double> value(-100, 100);
  for (int round = 0; round < 20; ++round) {
    std::vector<SurfacePoint> points;
    Eigen::MatrixX3d a(12, 3);
    Eigen::VectorXd b(12);
    for (int i = 0; i < 12; ++i) {
      points.push_back({value(random), value(random), value(random)});
      a.row(i) << points[i].X, points[i].Y, 1;
      b(i) = points[i].Z;
    }
    Eigen::Vector3d const expected = a.colPivHouseholderQr().solve(b);
    Surface surface(points);
    surface.Reference.SetBestFit(surface.Points, BestFitMode::LeastSquares);
    EXPECT_NEAR(surface.Reference.GetRefValue(10, 20), expected.dot(Eigen::Vector3d(10, 20, 1)), 1e-9);
  }
}

// The peak-to-peak is convex in both inclines, so a search in thirds along each of them finds its minimum.
double SmallestOf(std::function<double(double)> const& function) {
  double from = -0.05, to = 0.05;
  for (int i = 0; i < 60; ++i) {
    double const left = from + (to - from) / 3, right = to - (to - from) / 3;
    function(left) < function(right) ? to = right : from = left;
  }
  return function(from);
}

TEST(ReferencePlane, BestFitHasTheSmallestPeakToPeak) {
  std::mt19937 random(1);
  std::normal_distribution<double> noise(0, 0.03);
  for (int round = 0; round < 10; ++round) {
    std::vector<SurfacePoint> points;
    for (int i = 0; i < 20; ++i) {
      double const x = i % 5 * 250, y = i / 5 * 400;
      points.push_back({x, y, 0.002 * x - 0.001 * round * y + 1e-7 * x * x + noise(random)});
    }
    Surface surface(points);
    surface.Reference.SetBestFit(surface.Points, BestFitMode::ZeroCentered);
    ReferencePlaneFunction const function(points);
    double const expected = SmallestOf([&](double a) {
      return SmallestOf([&](double b) { return function.PeakToPeak({a, b}); });
    });
    EXPECT_NEAR(surface.Statistics().PeakToPeak(), expected, 1e-6) << round;
    EXPECT_NEAR(surface.Statistics().Max(), -surface.Statistics().Min(), 1e-12);
  }
}

TEST(ReferencePlane, AcceptsReferencePointsOneByOne) {
  Surface surface(Corners);
  auto& reference = surface.Reference;
  auto const& [a, b, c, d] = std::tie(surface.Points[0], surface.Points[1], surface.Points[2], surface.Points[3]);
  reference.SetReference(a);
  EXPECT_EQ(reference.Mode(), ReferencePlaneMode::SingleReferencePoint);
  reference.SetReference(b);
  EXPECT_TRUE(reference.IsPendingSelection(b));
  EXPECT_TRUE(reference.GoodAsRef(c));
  reference.SetReference(c);
  EXPECT_EQ(reference.Mode(), ReferencePlaneMode::ThreeReferencePoints);
  EXPECT_TRUE(reference.ReferencePoint1() == a && reference.ReferencePoint2() == b && reference.ReferencePoint3() == c);
  EXPECT_EQ(d->Value(), 1);
  EXPECT_TRUE(ReferencePlane::IsBestReference(surface.Points, Global, {0, 1, 2}));
  EXPECT_FALSE(ReferencePlane::IsBestReference(surface.Points, Global, {0, 1, 3}));

  reference.SetReference(d);
  EXPECT_TRUE(reference.ReferencePoint1() == b && reference.ReferencePoint3() == d);
  reference.ClearReference(reference.ReferencePoint1());
  EXPECT_EQ(reference.ReferencePoint1(), c);
  EXPECT_TRUE(reference.IsPendingSelection(d));
  reference.ClearReference(c);
  EXPECT_EQ(reference.ReferencePoint1(), d);
  EXPECT_EQ(a->Value(), -1);

  std::const_pointer_cast<GridPoint>(std::static_pointer_cast<GridPoint const>(d))->At.Z = 3;
  reference.PointUpdated(d);
  EXPECT_EQ(a->Value(), -3);
  reference.ClearReference(d);
  EXPECT_EQ(reference.Mode(), ReferencePlaneMode::NoReference);
  EXPECT_THROW(reference.SetReferencePlaneCoefficients(std::vector<double>{1, 2, 3}), std::invalid_argument);
  EXPECT_NEAR(ReferencePlane::CalcCos({1, 0, 0}, {0, 0, 0}, {-1, 1, 0}), std::sqrt(0.5), 1e-15);
}

TEST(TwistCalc, ComparesTheDiagonals) {
  EXPECT_EQ((TwistCalc{{0, 1, 0}, {0, 0, 0}}).LastPointResult(), -2);
  EXPECT_EQ((TwistCalc{{0, 0, 0}, {0, 1, 0}}).LastPointResult(), 2);
  EXPECT_EQ((TwistCalc{{1, 2, 3}, {5, 3, 1}}).LastPointResult(), 0);
  EXPECT_TRUE(std::isnan((TwistCalc{{0, NAN, 0}, {}}).LastPointResult()));
}

}  // namespace
}  // namespace Kavrel::Orvo
