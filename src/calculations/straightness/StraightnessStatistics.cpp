#include "calculations/straightness/StraightnessStatistics.h"

#include "calculations/numerics/NaNFirst.h"
#include "calculations/numerics/Statistics.h"
#include "foundation/NotifyPropertyChangedBase.h"

namespace Kavrel::Orvo {

double StraightnessStatistics::Mean(std::span<double const> values) {
  return values.empty() ? 0 : Statistics::Average(values);
}

double StraightnessStatistics::RMS(std::span<double const> values) { return Statistics::RMS(values); }

double StraightnessStatistics::StandardDeviation(std::span<double const> values) {
  if (values.size() < 2) return 0;
  double const mean = Mean(values);
  double sum = 0;
  for (double const value : values) sum += (value - mean) * (value - mean);
  return std::sqrt(sum / values.size());
}

std::vector<double> StraightnessStatistics::BySize(std::vector<double> values) {
  std::ranges::sort(values, NaNFirst());
  values.erase(std::unique(values.begin(), values.end(), IsSameValue<double>), values.end());
  return values;
}

std::vector<double> StraightnessStatistics::Waviness(std::vector<double> const& x, std::vector<double> const& y,
                                                     int wavinessLength) {
  std::vector<double> result(x.size());
  if (!IsWavinessDefined(x.size(), wavinessLength)) return result;
  int const window = wavinessLength + 1;
  for (int first = 0; first + window < std::ssize(x); ++first) {
    int const last = first + window;
    double const slope = (y[last] - y[first]) / (x[last] - x[first]);
    double largest = 0;
    for (int i = first + 1; i < last; ++i) {
      double const deviation = std::abs(y[i] - y[first] - slope * (x[i] - x[first]));
      // A missing reading leaves the window without a value.
      if (!(deviation <= largest)) largest = std::isnan(largest) ? largest : deviation;
    }
    result[window / 2 + first] = largest;
  }
  return result;
}

}  // namespace Kavrel::Orvo
