#pragma once

#include <algorithm>
#include <cmath>
#include <span>

#include "calculations/straightness/IStraightnessPoint.h"

namespace Kavrel::Orvo {

// Summary values of a row's referenced values. They divide by the count and give 0 without values, unlike those of
// Statistics. The row must outlive it.
class StraightnessStatistics {
 public:
  explicit StraightnessStatistics(IStraightnessMeasurementPoints const& row) : m_Row(row) {}

  double VerticalAverage() const { return Mean(m_Row.VerticalValues()); }
  double HorizontalAverage() const { return Mean(m_Row.HorizontalValues()); }
  double VerticalRMS() const { return RMS(m_Row.VerticalValues()); }
  double HorizontalRMS() const { return RMS(m_Row.HorizontalValues()); }
  double VerticalStandardDeviation() const { return StandardDeviation(m_Row.VerticalValues()); }
  double HorizontalStandardDeviation() const { return StandardDeviation(m_Row.HorizontalValues()); }

  // The distinct values in ascending order.
  std::vector<double> VerticalValuesBySize() const { return BySize(m_Row.VerticalValues()); }
  std::vector<double> HorizontalValuesBySize() const { return BySize(m_Row.HorizontalValues()); }
  double VerticalMax() const { return Last(VerticalValuesBySize()); }
  double HorizontalMax() const { return Last(HorizontalValuesBySize()); }
  double VerticalMin() const { return First(VerticalValuesBySize()); }
  double HorizontalMin() const { return First(HorizontalValuesBySize()); }
  double VerticalPeakToPeak() const { return VerticalMax() - VerticalMin(); }
  double HorizontalPeakToPeak() const { return HorizontalMax() - HorizontalMin(); }

  // For each point the largest deviation from the chord over the window around it, which holds that many points.
  std::vector<double> VerticalWaviness(int wavinessLength) const {
    return Waviness(m_Row.DistancesWithValues(), m_Row.VerticalRawValues(), wavinessLength);
  }
  std::vector<double> HorizontalWaviness(int wavinessLength) const {
    return Waviness(m_Row.DistancesWithValues(), m_Row.HorizontalRawValues(), wavinessLength);
  }
  double MaxVerticalWaviness(int wavinessLength) const { return Last(BySize(VerticalWaviness(wavinessLength))); }
  double MaxHorizontalWaviness(int wavinessLength) const { return Last(BySize(HorizontalWaviness(wavinessLength))); }
  bool IsWavinessDefined(int wavinessLength) const {
    return IsWavinessDefined(m_Row.DistancesWithValues().size(), wavinessLength);
  }

  static double Mean(std::span<double const> values);
  static double RMS(std::span<double const> values);
  static double StandardDeviation(std::span<double const> values);

 private:
  static bool IsWavinessDefined(std::size_t count, int wavinessLength) {
    return wavinessLength >= 0 && count >= wavinessLength + 2u;
  }
  static std::vector<double> Waviness(std::vector<double> const& x, std::vector<double> const& y, int wavinessLength);
  static std::vector<double> BySize(std::vector<double> values);
  static double First(std::vector<double> const& values) { return values.empty() ? 0 : values.front(); }
  static double Last(std::vector<double> const& values) { return values.empty() ? 0 : values.back(); }

  IStraightnessMeasurementPoints const& m_Row;
};

}  // namespace Kavrel::Orvo
