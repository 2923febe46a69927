#pragma once

#include <optional>
#include <span>
#include <vector>

#include "persistence/document/DetectorValuePair.h"

namespace Kavrel::Orvo::Shaft::DetectorValuePairFilter {

inline constexpr std::size_t MinimumSamples = 5;

struct FilteredPoint {
  DetectorValuePair Value;
  std::vector<DetectorValuePair> RawSamples;
};

// Reduces one pass of an uncoupled sweep to the point at which the turning detector passes the one at rest. Empty when
// that moment is not well inside the pass, or when the inclinations then differ by more than inclMaxDiff degrees.
// Throws std::invalid_argument for fewer than MinimumSamples.
std::optional<FilteredPoint> UnCoupledMode(std::span<DetectorValuePair const> samples, double inclMaxDiff);

}  // namespace Kavrel::Orvo::Shaft::DetectorValuePairFilter
