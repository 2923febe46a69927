/*
 * Rates a measurement by separate figures for coverage, temperature, order and scatter, and joins
 * them in GetTotalFigureOfMerit. Coverage and the rating of a next point both rest on Gaps, which
 * turns angles into the sectors between neighbours. A figure that is NaN is meant to win over the
 * others, hence NaNFirst in the sorting and the minimum. Nothing is kept between calls.
 */
#include "programs/shaft/model/quality/MultiPointFigureOfMerit.h"

#include <algorithm>

#include "calculations/numerics/NaNFirst.h"
#include "calculations/numerics/Statistics.h"
#include "foundation/types/MathA.h"
#include "programs/shaft/model/CalcObjectSync.h"

namespace Kavrel::Orvo::Shaft::MultiPointFigureOfMerit {
namespace {

// The sectors into which the angles divide the turn, smallest first.
std::vector<double> Gaps(std::vector<double> angles) {
  std::ranges::sort(angles, NaNFirst());
  // The first sector is the one across 360: angles 10, 100 and 250 give 120 here, then 90 and 150.
  // The list must not be empty; a single angle gives one sector of 360.
  std::vector<double> gaps{std::abs(angles.front() - angles.back() + 360)};
  for (std::size_t i = 1; i < angles.size(); ++i) gaps.push_back(angles[i] - angles[i - 1]);
  std::ranges::sort(gaps, NaNFirst());
  return gaps;
}

// 1 for three points 120 degrees apart, near 0 for points in a small sector.
double CalcQvalue(std::vector<double> angles) {
  auto const gaps = Gaps(std::move(angles));
  // Leaves out the two largest sectors, so points crowded on one side score low. Four points 90
  // degrees apart reach 1.5.
  return (360 - gaps.back() - gaps[gaps.size() - 2]) / 360 * 3;
}

// The logarithm of the root of the product: the product itself overflows with a few hundred points.
double LogGeometricMean(std::vector<double> const& gaps) {
  double sum = 0;
  // The floor of half a degree keeps the logarithm finite when two points share an angle.
  for (double const gap : gaps) sum += std::log(std::max(gap, 0.5));
  return sum / 2;
}

double GetTemperatureExpFactor(double sm) { return sm < 500 ? 0.14 : 0.7; }

}  // namespace

double GetFigureOfMeritFromAngles(std::vector<double> angles) {
  if (angles.size() < 3) return 0;
  double const amount = std::sqrt(static_cast<double>(angles.size() - 2));
  double const q = CalcQvalue(std::move(angles));
  // Both branches meet at 0.75, where q * q * 16 / 9 is 1. Points at 0, 45 and 90 have q = 0.375
  // and get 0.25; six well spread points get 2.
  return q > 0.75 ? amount : q * q * amount * 16 / 9;
}

double GetStatisticalFigureOfMerit(ValuePairs values) {
  std::vector<double> angles;
  for (auto const& value : values) angles.push_back(value.Unit1value.Incl);
  return GetFigureOfMeritFromAngles(std::move(angles));
}

double TemperatureDrift(ValuePairs values) {
  std::vector<double> first, second;
  for (auto const& value : values) {
    first.push_back(value.Unit1value.Temperature);
    second.push_back(value.Unit2value.Temperature);
  }
  // fmax passes over a NaN, so one detector with temperatures is enough.
  return std::fmax(Statistics::PeakToPeak(first), Statistics::PeakToPeak(second));
}

double GetTemperatureFigureOfMerit(ValuePairs values, double sm) {
  double const drift = TemperatureDrift(values);
  // A NaN drift fails the comparison and gives 1. A drift of 2 at an sm of 300 gives exp(-0.28),
  // about 0.76.
  return drift >= 0.5 ? std::exp(-GetTemperatureExpFactor(sm) * drift) : 1;
}

double GetOrderFigureOfMerit(ValuePairs values) {
  if (values.size() < 3) return 0;
  auto const step = [values](std::size_t i) {
    double const difference = values[i].Unit2value.Incl - values[i - 1].Unit2value.Incl;
    // Takes the short way round: from 350 to 10 the difference of -340 becomes a step of 20.
    return difference > 180 ? difference - 360 : difference < -180 ? difference + 360 : difference;
  };
  bool const isForward = step(1) > 0;
  for (std::size_t i = 1; i < values.size(); ++i) {
    if ((step(i) >= 0) != isForward) return 0.9;
  }
  return 1;
}

double GetReliabilityFigureOfMerit(ValuePairs values, MeritCoupling const& coupling) {
  // Both tolerances must be present and not zero, otherwise both defaults apply.
  bool const hasTolerances = coupling.OffsetTolerance.value_or(0) != 0 && coupling.AngleTolerance.value_or(0) != 0;
  double const offsetTolerance = hasTolerances ? *coupling.OffsetTolerance : 0.05;
  double const angleTolerance = hasTolerances ? *coupling.AngleTolerance : 0.0005;

  OffsetAngle fit;
  fit.SetMeasurementPoints(CreateOffsetAngleDataPairs(values, MeasurementMethod::MultiPoint, 0));
  double const errorS = std::abs(fit.STDerror_S()), errorM = std::abs(fit.STDerror_M());
  double const ratio = coupling.SC / coupling.SM;
  // The offset error is interpolated between the two detectors by the place of SC within SM. The
  // floors limit the figures: with the default tolerances neither can exceed 5.
  double const offsetError = std::max(0.8 * ((1 - ratio) * errorS + ratio * errorM), 0.005);
  double const angleError = std::max(0.8 * (errorS + errorM) / coupling.SM, 0.00005);
  return std::min(
      {offsetTolerance / (2 * offsetError), angleTolerance / (2 * angleError), GetStatisticalFigureOfMerit(values)},
      NaNFirst());
}

double GetTotalFigureOfMerit(ValuePairs values, MeritCoupling const& coupling, std::vector<double> furtherFigures) {
  double statistical = GetStatisticalFigureOfMerit(values);
  double reliability = GetReliabilityFigureOfMerit(values, coupling);
  double const temperature = GetTemperatureFigureOfMerit(values, coupling.SM);
  // Many good points must not hide a temperature drift.
  if (statistical * reliability > 1 && temperature < std::exp(-0.5 * GetTemperatureExpFactor(coupling.SM))) {
    // With 3, 2 and a temperature figure of 0.76 the root of the product would be about 2.1; after
    // this it is about 0.87.
    statistical = reliability = 1;
  }
  auto figures = std::move(furtherFigures);
  figures.insert(figures.end(), {statistical, temperature, GetOrderFigureOfMerit(values), reliability});

  double product = 1;
  for (double const figure : figures) product *= figure;
  double const worst = std::ranges::min(figures, NaNFirst());
  // A figure of 0.65 or less decides alone. Above that, good figures may make up for weaker ones:
  // 1, 0.7, 0.9 and 1 give about 0.79. A NaN fails the comparison and is returned.
  return worst > 0.65 ? std::max(worst, std::sqrt(product)) : worst;
}

double GetNextPointQuality(ValuePairs pairs, double newAngle) {
  if (pairs.empty()) return 1;
  std::vector<double> angles;
  for (auto const& pair : pairs) angles.push_back(MathA::AdjustAngle(-pair.Unit2value.Incl));

  // The best next point halves the largest sector.
  auto best = Gaps(angles);
  best.back() /= 2;
  best.push_back(best.back());

  angles.push_back(MathA::AdjustAngle(newAngle));
  // This is the ratio of the sector products to the power 1.5. With points at 0 and 90, a new one
  // at 225 gives 1, and one at 180 gives about 0.84.
  return std::exp(3 * (LogGeometricMean(Gaps(std::move(angles))) - LogGeometricMean(best)));
}

double GetNextPointQuality(ValuePairs pairs, DetectorValuePair const& livePair) {
  return GetNextPointQuality(pairs, livePair.MUnit().Incl);
}

}  // namespace Kavrel::Orvo::Shaft::MultiPointFigureOfMerit
