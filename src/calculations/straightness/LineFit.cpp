#include "calculations/straightness/LineFit.h"

#include <algorithm>
#include <cmath>
#include <limits>

#include "foundation/Log.h"

namespace Kavrel::Orvo::LineFit {
namespace {

double const Infinity = std::numeric_limits<double>::infinity();

double Slope(PointD const& a, PointD const& b) { return (a.Y - b.Y) / (a.X - b.X); }

struct Range {
  double Smallest, Largest;
};

Range Residuals(std::vector<PointD> const& readings, double slope) {
  Range range{Infinity, -Infinity};
  for (auto const& [x, y] : readings) {
    double const residual = y - slope * x;
    range = {std::min(range.Smallest, residual), std::max(range.Largest, residual)};
  }
  return range;
}

}  // namespace

std::vector<PointD> Pair(std::span<double const> distances, std::span<double const> values) {
  std::vector<PointD> pairs;
  for (std::size_t i = 0; i < distances.size(); ++i) pairs.push_back({distances[i], values[i]});
  return pairs;
}

std::vector<PointD> Readings(std::vector<PointD> const& pairs) {
  std::vector<PointD> readings;
  std::ranges::copy_if(pairs, std::back_inserter(readings),
                       [](PointD const& pair) { return std::isfinite(pair.X) && std::isfinite(pair.Y); });
  return readings;
}

StraightLine DoLinearLeastSquare(std::vector<PointD> const& readings) {
  double sumX = 0, sumY = 0, sumXX = 0, sumXY = 0;
  for (auto const& [x, y] : readings) {
    sumX += x;
    sumY += y;
    sumXX += x * x;
    sumXY += x * y;
  }
  double const n = readings.size();
  double const meanX = sumX / n;
  double const meanY = sumY / n;
  double const divisor = sumXX - meanX * meanX * n;
  return {(sumXY - meanX * n * meanY) / divisor, (meanY * sumXX - meanX * sumXY) / divisor};
}

double EvaluatePeakToPeak(std::vector<PointD> const& readings, double slope) {
  auto const [smallest, largest] = Residuals(readings, slope);
  return largest - smallest;
}

// The peak-to-peak is convex in the slope: bisects the sign of its derivative until the interval can't be halved.
double OptimizePeakToPeak(std::vector<PointD> const& readings) {
  double const step = 1e-9;
  auto const isRising = [&](double slope) {
    return (EvaluatePeakToPeak(readings, slope + step) - EvaluatePeakToPeak(readings, slope)) / step > 0;
  };
  double falling = isRising(100) ? -100 : 100;
  double rising = -falling;
  double slope = 0;
  do {
    (isRising(slope) ? rising : falling) = slope;
    slope = falling + (rising - falling) * 0.5;
  } while (slope != falling && slope != rising);
  return slope;
}

double CalculateOffset(std::vector<PointD> const& readings, double slope, StraightnessReferenceMode refMode) {
  auto const [smallest, largest] = Residuals(readings, slope);
  switch (refMode) {
    case StraightnessReferenceMode::ReferenceLineBestFitNegative:
      return largest;
    case StraightnessReferenceMode::ReferenceLineBestFitPositive:
      return smallest;
    case StraightnessReferenceMode::ReferenceLineBestFitAroundZero:
      return (largest + smallest) / 2;
    case StraightnessReferenceMode::ReferenceLineBestFitAverage: {
      double sum = 0;
      for (auto const& [x, y] : readings) sum += y - slope * x;
      return sum / readings.size();
    }
    default:
      Log::Error("StraightnessBestFit", u"Attempt to calculate best fit with invalid ref mode");
      return std::numeric_limits<double>::quiet_NaN();
  }
}

std::optional<IndexPair> BestReferenceTotal(std::vector<PointD> const& pairs) {
  auto const readings = Readings(pairs);
  if (readings.size() < 2) return {};
  double const best = OptimizePeakToPeak(readings);

  // The pair with the least peak-to-peak is the one whose slope is nearest to the best slope, either below or above it.
  struct Candidate {
    std::optional<IndexPair> Indices;
    double Distance = Infinity;
    double PeakToPeak = Infinity;
  } below, above;
  for (int i = 0; i < std::ssize(pairs); ++i) {
    for (int j = i + 1; j < std::ssize(pairs); ++j) {
      double const slope = Slope(pairs[i], pairs[j]);
      if (!std::isfinite(slope)) continue;
      auto& candidate = slope <= best ? below : above;
      if (double const distance = std::abs(slope - best); distance < candidate.Distance) {
        candidate = {IndexPair(i, j), distance, EvaluatePeakToPeak(readings, slope)};
      }
    }
  }
  return below.PeakToPeak < above.PeakToPeak ? below.Indices : above.Indices;
}

std::optional<IndexPair> BestReferenceBruteForce(std::vector<PointD> const& pairs, StraightnessBestReferenceType type) {
  std::optional<IndexPair> best;
  double bestPeakToPeak = Infinity;
  for (int i = 0; i < std::ssize(pairs); ++i) {
    for (int j = i + 1; j < std::ssize(pairs); ++j) {
      double const slope = Slope(pairs[i], pairs[j]);
      if (!std::isfinite(slope)) continue;
      // The pair itself is on its line, regardless of rounding.
      double smallest = 0, largest = 0;
      for (int k = 0; k < std::ssize(pairs); ++k) {
        if (k == i || k == j) continue;
        double const residual = pairs[k].Y - pairs[i].Y - slope * (pairs[k].X - pairs[i].X);
        if (!std::isfinite(residual)) return {};
        smallest = std::min(smallest, residual);
        largest = std::max(largest, residual);
      }
      if (type == StraightnessBestReferenceType::AllPositive && smallest < 0) continue;
      if (type == StraightnessBestReferenceType::AllNegative && largest > 0) continue;
      if (largest - smallest < bestPeakToPeak) {
        best = {i, j};
        bestPeakToPeak = largest - smallest;
      }
    }
  }
  return best;
}

}  // namespace Kavrel::Orvo::LineFit
