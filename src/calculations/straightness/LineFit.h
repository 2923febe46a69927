#pragma once

#include <optional>
#include <span>
#include <utility>

#include "calculations/numerics/PointD.h"
#include "calculations/straightness/StraightnessReferenceHandler.h"

namespace Kavrel::Orvo {

enum class StraightnessBestReferenceType { Total, AllPositive, AllNegative };

// Straight lines through readings: values over distances.
namespace LineFit {

std::vector<PointD> Pair(std::span<double const> distances, std::span<double const> values);
// Without the pairs that hold a NaN or infinite number. The functions below expect such a list.
std::vector<PointD> Readings(std::vector<PointD> const& pairs);

StraightLine DoLinearLeastSquare(std::vector<PointD> const& readings);
// The slope of least peak-to-peak.
double OptimizePeakToPeak(std::vector<PointD> const& readings);
// The peak-to-peak of the residuals of a line with that slope.
double EvaluatePeakToPeak(std::vector<PointD> const& readings, double slope);
// The offset of a line of that slope in a best-fit mode.
double CalculateOffset(std::vector<PointD> const& readings, double slope, StraightnessReferenceMode refMode);

// The pair whose line has the least peak-to-peak, as indices into `pairs`, where readings may be missing.
using IndexPair = std::pair<int, int>;
std::optional<IndexPair> BestReferenceTotal(std::vector<PointD> const& pairs);
// The same by trying every pair; optionally all other readings must be on one side of the line. Empty when a reading is
// missing.
std::optional<IndexPair> BestReferenceBruteForce(std::vector<PointD> const& pairs, StraightnessBestReferenceType type);

}  // namespace LineFit

}  // namespace Kavrel::Orvo
