#include "calculations/numerics/Statistics.h"

#include <algorithm>
#include <cmath>
#include <limits>
#include <numeric>
#include <stdexcept>
#include <vector>

namespace Kavrel::Orvo::Statistics {
namespace {

double const NaN = std::numeric_limits<double>::quiet_NaN();

bool HasNaN(std::span<double const> values) {
  return std::ranges::any_of(values, [](double value) { return std::isnan(value); });
}

template <class Term>
double Sum(std::span<double const> values, Term term) {
  double sum = 0;
  for (double const value : values) sum += term(value);
  return sum;
}

}  // namespace

double Average(std::span<double const> values) {
  if (values.empty()) return NaN;
  return std::accumulate(values.begin(), values.end(), 0.0) / values.size();
}

double StandardDeviation(std::span<double const> values) {
  if (values.empty()) return NaN;
  if (values.size() == 1) return 0;
  double const mean = Average(values);
  return std::sqrt(Sum(values, [&](double value) { return (value - mean) * (value - mean); }) / (values.size() - 1));
}

double Median(std::span<double const> values) {
  if (values.empty() || HasNaN(values)) return NaN;
  std::vector<double> sorted(values.begin(), values.end());
  auto const upper = sorted.begin() + sorted.size() / 2;
  std::nth_element(sorted.begin(), upper, sorted.end());
  if (sorted.size() % 2 == 1) return *upper;
  return (*std::max_element(sorted.begin(), upper) + *upper) / 2;
}

double PeakToPeak(std::span<double const> values) {
  if (values.empty() || HasNaN(values)) return NaN;
  auto const [smallest, largest] = std::ranges::minmax(values);
  return largest - smallest;
}

double AvDev(std::span<double const> values) {
  if (values.empty()) throw std::invalid_argument("The mean deviation needs at least one value.");
  double const mean = Average(values);
  return Sum(values, [&](double value) { return std::abs(value - mean); }) / values.size();
}

double RMS(std::span<double const> values) { return values.empty() ? 0 : RMSEmptyNaN(values); }

double RMSEmptyNaN(std::span<double const> values) {
  if (values.empty()) return NaN;
  return std::sqrt(Sum(values, [](double value) { return value * value; }) / values.size());
}

double Minimum(std::span<double const> values) {
  if (values.size() < 2) return NaN;
  return std::accumulate(values.begin(), values.end(), NaN, [](double a, double b) { return std::fmin(a, b); });
}

double Maximum(std::span<double const> values) {
  if (values.size() < 2) return NaN;
  return std::accumulate(values.begin(), values.end(), NaN, [](double a, double b) { return std::fmax(a, b); });
}

}  // namespace Kavrel::Orvo::Statistics
