#include "gui/plot/graphs/DataSeriesVM.h"

#include <numeric>

#include "calculations/numerics/Statistics.h"

namespace Kavrel::Orvo {

void DataSeriesVM::Append(double value, double x) {
  Values.push_back(value);
  ConvertedValues.emplace_back(
      HasValue(value) ? m_Units.ConvertSystemToUserDefaultUnitAndResolution(value, m_Quantity, m_Classification) : NAN,
      x);
}

std::vector<double> DataSeriesVM::Numbers(std::size_t minimumEntries) const {
  std::vector<double> numbers;
  if (Values.size() >= minimumEntries) std::ranges::copy_if(Values, std::back_inserter(numbers), HasValue);
  return numbers;
}

QString DataSeriesVM::MinimumValue() const {
  auto const numbers = Numbers(2);
  return Text(numbers.empty() ? NAN : std::ranges::min(numbers));
}

QString DataSeriesVM::MaximumValue() const {
  auto const numbers = Numbers(2);
  return Text(numbers.empty() ? NAN : std::ranges::max(numbers));
}

QString DataSeriesVM::AverageValue() const {
  auto const numbers = Numbers(2);
  return Text(numbers.empty() ? NAN : std::reduce(numbers.begin(), numbers.end()) / std::ssize(numbers));
}

QString DataSeriesVM::StandardDeviation() const {
  auto const numbers = Numbers(1);
  return Text(numbers.empty() ? NAN : Statistics::StandardDeviation(numbers));
}

}  // namespace Kavrel::Orvo
