#include "programs/shaft/model/quality/UncoupledSweepFigureOfMerit.h"

#include <algorithm>

namespace Kavrel::Orvo::Shaft::UncoupledSweepFigureOfMerit {
namespace {

// A mean in which the bad points weigh most.
double MeanQuality(ValuePairs values, double (*quality)(DetectorValuePair const&)) {
  double sum = 0;
  for (auto const& value : values) sum += std::pow(quality(value), -2);
  return values.empty() ? NAN : std::sqrt(static_cast<double>(values.size()) / sum);
}

}  // namespace

double DataCountToPointQuality(int dataCount) {
  if (dataCount <= 4) return 0;
  return std::min(static_cast<float>(std::log10(dataCount - 4) * 100 + 10) / 100.0, 1.0);
}

double RotationEvennessQuality(double value) {
  double const offCentre = std::abs(value - 0.5);
  if (offCentre > 0.3) return 0.1;
  return offCentre <= 0.1 ? 1 : 0.4 * std::log((-1.2 * offCentre + 0.4) * 8.2) + 0.66;
}

double SampleCountFigureOfMerit(ValuePairs values) {
  return MeanQuality(values, [](auto const& value) { return DataCountToPointQuality(value.UnderlyingDataCount); });
}

double RotationEvennessFigureOfMerit(ValuePairs values) {
  return MeanQuality(values,
                     [](auto const& value) { return RotationEvennessQuality(value.UnCoupledRotationEvenness); });
}

double GetTotalFigureOfMerit(ValuePairs values, MeritCoupling const& coupling) {
  return MultiPointFigureOfMerit::GetTotalFigureOfMerit(
      values, coupling, {SampleCountFigureOfMerit(values), RotationEvennessFigureOfMerit(values)});
}

}  // namespace Kavrel::Orvo::Shaft::UncoupledSweepFigureOfMerit
