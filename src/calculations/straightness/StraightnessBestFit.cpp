/*
 * Turns the raw values of a row into reference lines and passes them to the reference handler,
 * which holds the result. A fit works on the finite readings of each axis, while the pair search
 * and the constrained fit address points by their index among those with values. Custom lines work
 * differently: their four end points are kept here, and each change of a point derives both lines
 * again. InitCustomReference therefore has to set the points before MoveRefPoint1 or MoveRefPoint2
 * can shift them meaningfully.
 */
#include "calculations/straightness/StraightnessBestFit.h"

#include <cmath>
#include <numbers>

#include "calculations/numerics/ConstrainedLinearLeastSquares.h"
#include "foundation/Log.h"

namespace Kavrel::Orvo {
namespace {

// The offset is the line's value at distance 0. Through (2, 5) and (4, 9) the incline is 4 / 2 = 2
// and the offset 5 - 2 * 2 = 1. The two points must differ in X.
StraightLine Through(PointD const& p1, PointD const& p2) {
  double const incline = (p2.Y - p1.Y) / (p2.X - p1.X);
  return {incline, p1.Y - incline * p1.X};
}

}  // namespace

void StraightnessBestFit::BestFit(StraightnessReferenceMode refMode, BestFitOptimization optimization) {
  auto const distances = m_Row.DistancesWithValues();
  auto const vertical = LineFit::Readings(LineFit::Pair(distances, m_Row.VerticalRawValues()));
  auto const horizontal = LineFit::Readings(LineFit::Pair(distances, m_Row.HorizontalRawValues()));
  // Both axes are checked before either is fitted, so the handler gets two new lines or keeps what
  // it had.
  if (vertical.size() < 2 || horizontal.size() < 2) {
    Log::Debug("StraightnessBestFit", u"Attempt to calculate best fit with too few non-NaN values. Doing nothing");
    return;
  }
  // Least squares yields incline and offset together, so refMode does not affect its line. For
  // peak-to-peak the incline comes first, and refMode then decides where a line of that incline
  // lies.
  auto const fit = [&](std::vector<PointD> const& readings) {
    if (optimization == BestFitOptimization::LeastSquares) return LineFit::DoLinearLeastSquare(readings);
    double const incline = LineFit::OptimizePeakToPeak(readings);
    return StraightLine{incline, LineFit::CalculateOffset(readings, incline, refMode)};
  };
  m_References.SetReferenceLineBestFit(fit(vertical), fit(horizontal), refMode);
}

void StraightnessBestFit::BestVerticalReferences(StraightnessBestReferenceType type) {
  using enum StraightnessReferenceMode;
  // The order of the modes must follow StraightnessBestReferenceType, because SetBestPair uses the
  // enum value as the index.
  SetBestPair(m_Row.VerticalRawValues(), type,
              {BestVerticalReferencePointsTotal, BestVerticalReferencePointsAllPositive,
               BestVerticalReferencePointsAllNegative});
}

void StraightnessBestFit::BestHorizontalReference(StraightnessBestReferenceType type) {
  using enum StraightnessReferenceMode;
  SetBestPair(m_Row.HorizontalRawValues(), type,
              {BestHorizontalReferencePointsTotal, BestHorizontalReferencePointsAllPositive,
               BestHorizontalReferencePointsAllNegative});
}

void StraightnessBestFit::SetBestPair(std::vector<double> const& rawValues, StraightnessBestReferenceType type,
                                      ModesByType const& modes) {
  // The pairs stay unfiltered because the indices found must also fit PointWithValues. In the
  // values 1, NaN, 3 the last has index 2; after LineFit::Readings it would have index 1 and pick
  // the wrong point.
  auto const pairs = LineFit::Pair(m_Row.DistancesWithValues(), rawValues);
  // Only the brute-force search can demand that the other readings lie on one side, so the Total
  // type alone takes the other one.
  auto const best = type == StraightnessBestReferenceType::Total ? LineFit::BestReferenceTotal(pairs)
                                                                 : LineFit::BestReferenceBruteForce(pairs, type);
  // Without a pair the handler keeps its present reference.
  if (!best) return;
  m_References.SetBestReferences(m_Row.PointWithValues(best->first), m_Row.PointWithValues(best->second),
                                 modes[static_cast<int>(type)]);
}

bool StraightnessBestFit::BestConstrainedReferencesExperimental(std::vector<int> const& equalityConstrained,
                                                                std::vector<int> const& constrainedUnder,
                                                                std::vector<int> const& constrainedOver) {
  // Runs once per axis with the same three index lists, so a constraint on a point holds for its
  // vertical and its horizontal value.
  auto const fit = [&](std::vector<double> const& rawValues) {
    auto const pairs = LineFit::Pair(m_Row.DistancesWithValues(), rawValues);
    auto const pick = [&](std::vector<int> const& indices) {
      std::vector<PointD> picked;
      // Indices refer to the unfiltered pairs, and at() throws for one out of range, which ends in
      // the return of false below.
      for (int const index : indices) picked.push_back(pairs.at(index));
      return picked;
    };
    Matrix const line = ConstrainedLinearLeastSquares::SolveLineIELSQ(
        LineFit::Readings(pairs), pick(equalityConstrained), pick(constrainedUnder), pick(constrainedOver));
    // A solution with NaN or infinity is turned into an exception, so it leaves by the same path
    // as a solver that throws.
    if (!line.All([](double value) { return std::isfinite(value); })) throw SingularMatrixException();
    return StraightLine{line.Item(0, 0), line.Item(1, 0)};
  };
  try {
    // Both axes are solved before the handler is touched; a failure in the second must not leave
    // the first one's line behind.
    auto const vertical = fit(m_Row.VerticalRawValues());
    auto const horizontal = fit(m_Row.HorizontalRawValues());
    m_References.SetReferenceLineBestFit(vertical, horizontal, StraightnessReferenceMode::ReferenceLineBestFitAverage);
    return true;
  } catch (std::exception const&) {
    return false;
  }
}

void StraightnessBestFit::InitCustomReference(PointD const& verticalP1, PointD const& verticalP2,
                                              PointD const& horizontalP1, PointD const& horizontalP2) {
  m_VerticalP1 = verticalP1;
  m_VerticalP2 = verticalP2;
  m_HorizontalP1 = horizontalP1;
  m_HorizontalP2 = horizontalP2;
  SetCustomLines();
}

void StraightnessBestFit::InitCustomReference() {
  auto const distances = m_Row.DistancesWithValues();
  auto const vertical = LineFit::Pair(distances, m_Row.VerticalRawValues());
  auto const horizontal = LineFit::Pair(distances, m_Row.HorizontalRawValues());
  // With fewer than two points front and back would not be two different ones, or not exist at
  // all; the earlier custom points then stay.
  if (distances.size() < 2) return;
  InitCustomReference(vertical.front(), vertical.back(), horizontal.front(), horizontal.back());
}

// The shifts add to the current point and change only its value, not its distance, so the line
// turns about the other point. With points (0, 0) and (10, 0), a vertical shift of 1 gives incline
// -0.1 and offset 1.
void StraightnessBestFit::MoveRefPoint1(double vertical, double horizontal) {
  m_VerticalP1.Y += vertical;
  m_HorizontalP1.Y += horizontal;
  SetCustomLines();
}

void StraightnessBestFit::MoveRefPoint2(double vertical, double horizontal) {
  m_VerticalP2.Y += vertical;
  m_HorizontalP2.Y += horizontal;
  SetCustomLines();
}

void StraightnessBestFit::SetCustomLines() {
  m_References.SetCustomReferenceLine(Through(m_VerticalP1, m_VerticalP2), Through(m_HorizontalP1, m_HorizontalP2));
}

// Folding makes the sign depend on the values alone: positive when p1 is higher than p2, whichever
// lies further along. For p1 (0, 1) and p2 (1, 0) atan2 gives 135, which becomes 45; with p1 (0,
// -1) it gives -135, which becomes -45.
double StraightnessBestFit::AngleToHorizon(PointD const& p1, PointD const& p2) {
  double const angle = std::atan2(p1.Y - p2.Y, p1.X - p2.X) * 180 / std::numbers::pi;
  if (angle > 90) return 180 - angle;
  return angle < -90 ? -180 - angle : angle;
}

}  // namespace Kavrel::Orvo
