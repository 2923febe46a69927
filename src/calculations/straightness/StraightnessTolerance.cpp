#include "calculations/straightness/StraightnessTolerance.h"

#include <cmath>
#include <limits>

namespace Kavrel::Orvo {
namespace {

struct SizeBand {
  double UpToLength, Limit;
} const IsoLimits[] = {{500, 0.01}, {800, 0.015}, {1250, 0.02}, {2000, 0.025}};

}  // namespace

void StraightnessTolerance::SetSuspendUpdates(bool value) {
  if (value == m_SuspendUpdates) return;
  m_SuspendUpdates = value;
  if (!value) TolerancesChanged();
}

double StraightnessTolerance::ISOLimit() const {
  if (SizeProvider) {
    double const size = SizeProvider->TableSize();
    for (auto const& [upToLength, limit] : IsoLimits) {
      if (size <= upToLength) return limit;
    }
  }
  return std::numeric_limits<double>::quiet_NaN();
}

ToleranceResult StraightnessTolerance::CheckTolerance(Limit low, Limit high, double value) const {
  auto const within = [](bool isWithin) { return isWithin ? ToleranceResult::Within : ToleranceResult::Outside; };
  if (!m_TolerancesSet) return ToleranceResult::NotSet;
  if (m_Kindof != KindOfTolerance::Custom) {
    double const half = ISOLimit() * 0.5;
    return std::isnan(half) ? ToleranceResult::Invalid : within(std::abs(value) <= half);
  }
  if (!low && !high) return ToleranceResult::NotSet;
  return within((!low || *low < value) && (!high || value < *high));
}

}  // namespace Kavrel::Orvo
