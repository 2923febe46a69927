#include "calculations/geometry/FlatnessStatistics.h"

#include <algorithm>
#include <cmath>
#include <limits>

#include "calculations/numerics/Statistics.h"

namespace Kavrel::Orvo {
namespace {

double const NaN = std::numeric_limits<double>::quiet_NaN();

}  // namespace

FlatnessStatistics::FlatnessStatistics(std::vector<FlatnessPoint> const& points) {
  for (auto const& point : points) {
    if (!std::isnan(point->Z())) m_Values.push_back(point->Value());
  }
}

double FlatnessStatistics::Max() const { return m_Values.empty() ? NaN : std::ranges::max(m_Values); }
double FlatnessStatistics::Min() const { return m_Values.empty() ? NaN : std::ranges::min(m_Values); }
double FlatnessStatistics::PeakToPeak() const { return Statistics::PeakToPeak(m_Values); }
double FlatnessStatistics::Stddev() const { return Statistics::StandardDeviation(m_Values); }
double FlatnessStatistics::Avdev() const { return m_Values.empty() ? NaN : Statistics::AvDev(m_Values); }
double FlatnessStatistics::Average() const { return Statistics::Average(m_Values); }
double FlatnessStatistics::RMS() const { return Statistics::RMSEmptyNaN(m_Values); }

}  // namespace Kavrel::Orvo
