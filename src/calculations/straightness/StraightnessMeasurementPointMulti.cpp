#include "calculations/straightness/StraightnessMeasurementPointMulti.h"

#include <cmath>
#include <limits>
#include <numbers>

#include "calculations/numerics/NelderMead.h"
#include "calculations/numerics/Statistics.h"
#include "calculations/straightness/StraightnessMultiQuality.h"

namespace Kavrel::Orvo {
namespace {

double const NaN = std::numeric_limits<double>::quiet_NaN();

double Radians(double degrees) { return degrees * std::numbers::pi / 180; }

double Blend(double weight, double ellipse, double circle) { return weight * ellipse + (1 - weight) * circle; }

// The factors of the first `count` of these terms: cos a, -sin a, 1, cos 2a, sin 2a.
std::vector<double> LeastSquares(std::vector<StraightnessReading> const& readings, int count) {
  Matrix terms(static_cast<int>(readings.size()), count);
  Matrix values(terms.RowCount(), 1);
  for (int i = 0; i < terms.RowCount(); ++i) {
    double const a = Radians(readings[i]->Angle);
    double const row[] = {std::cos(a), -std::sin(a), 1, std::cos(2 * a), std::sin(2 * a)};
    for (int j = 0; j < count; ++j) terms.Item(i, j) = row[j];
    values.Item(i, 0) = readings[i]->ValueY;
  }
  return Matrix::Regress(terms, values).ToArray();
}

}  // namespace

StraightnessMeasurementPointMulti::StraightnessMeasurementPointMulti(double distance, QString const& name)
    : StraightnessMeasurementPointBase(distance, name) {
  StampNow();
  ClearValue();
}

void StraightnessMeasurementPointMulti::AddMeasurementRecord(StraightnessReading const& reading, bool calculateResult) {
  m_MeasurementRecords.push_back(reading);
  if (calculateResult) ReCalculatePosition();
}

void StraightnessMeasurementPointMulti::RemoveMeasurementRecord(StraightnessReading const& reading) {
  std::erase(m_MeasurementRecords, StraightnessReading(reading));
  ReCalculatePosition();
}

double StraightnessMeasurementPointMulti::WeightFactorEllipse() const {
  return StraightnessMultiQuality::AngularSpreadValueEllipse(m_MeasurementRecords);
}

bool StraightnessMeasurementPointMulti::SingularMeasurementValuesCircle() const {
  return !StraightnessMultiQuality::AngularSpreadEnoughCircle(m_MeasurementRecords);
}

bool StraightnessMeasurementPointMulti::SingularMeasurementValuesEllipse() const {
  return !StraightnessMultiQuality::AngularSpreadEnoughEllipse(m_MeasurementRecords);
}

void StraightnessMeasurementPointMulti::ReCalculatePosition() {
  if (SingularMeasurementValuesCircle()) {
    ClearValue();
    return;
  }
  try {
    m_Circle = FitCircle();
    m_Ellipse.reset();
    if (!SingularMeasurementValuesEllipse()) m_Ellipse = FitEllipse();
    UpdateResult();
  } catch (std::exception const&) {
    ClearValue();
  }
}

StraightnessMeasurementPointMulti::CircleSolution StraightnessMeasurementPointMulti::FitCircle() const {
  auto const fit = LeastSquares(m_MeasurementRecords, 3);
  return {RoundTo12Decimals(fit[0]), RoundTo12Decimals(fit[1]), RoundTo12Decimals(fit[2])};
}

StraightnessEllipse StraightnessMeasurementPointMulti::FitEllipse() const {
  // The radius of a nearly round ellipse is a wave of twice the angle, so least squares lead to the solution. A search
  // that starts from the circle can end beside it when the readings cover only a part of the turn.
  auto const fit = LeastSquares(m_MeasurementRecords, 5);
  double const abDiff = 2 * std::hypot(fit[3], fit[4]);
  double const alpha = std::atan2(fit[4], -fit[3]) / 2;
  StraightnessEllipse model;
  auto const best = NelderMeadSimplex::NelderMead::Regress(
      {{fit[0], 0.01}, {fit[1], 0.01}, {fit[2] + abDiff / 2, 0.01}, {abDiff, 0.01}, {alpha, 0.002}}, 1e-5, 10000,
      [&](std::vector<double> const& constants) { return model.FigureOfMerit(constants, m_MeasurementRecords); });
  model.Update(best.Constants);
  return model;
}

void StraightnessMeasurementPointMulti::UpdateResult() {
  double const weight = m_Ellipse ? WeightFactorEllipse() : 0;
  SetHorizontalRawValue(Blend(weight, HorizontalRawValueEllipse(), HorizontalRawValueCircle()));
  SetVerticalRawValue(Blend(weight, VerticalRawValueEllipse(), VerticalRawValueCircle()));
  m_Ovality = weight * std::abs(Ellipse().AbDiff);
}

void StraightnessMeasurementPointMulti::ClearValue() {
  SetVerticalRawValue(NaN);
  SetHorizontalRawValue(NaN);
  m_Ovality = 0;
  m_Circle.reset();
  m_Ellipse.reset();
  ForgetLive();
}

double StraightnessMeasurementPointMulti::OvalityValue() const {
  return SingularMeasurementValuesEllipse() || SingularMeasurementValuesCircle() ? NaN : m_Ovality;
}

std::vector<double> StraightnessMeasurementPointMulti::RadialDeviations() const {
  std::vector<double> deviations;
  for (int i = 0; i < std::ssize(m_MeasurementRecords); ++i) deviations.push_back(GetRadialDeviationFromEllipse(i));
  return deviations;
}

double StraightnessMeasurementPointMulti::FittingRMS() const {
  if (SingularMeasurementValuesEllipse() || SingularMeasurementValuesCircle()) return NaN;
  return Statistics::RMS(RadialDeviations());
}

double StraightnessMeasurementPointMulti::MaxRadialDeviation() const {
  return SingularMeasurementValuesCircle() ? NaN : Statistics::Maximum(RadialDeviations());
}

double StraightnessMeasurementPointMulti::MinRadialDeviation() const {
  return SingularMeasurementValuesCircle() ? NaN : Statistics::Minimum(RadialDeviations());
}

double StraightnessMeasurementPointMulti::ConstantTerm() const {
  return Blend(WeightFactorEllipse(), PsdDistanceEllipse(), PsdDistanceCircle());
}

double StraightnessMeasurementPointMulti::WeightedRadius(double angle) const {
  return HasValuesEllipse() ? WeightFactorEllipse() * m_Ellipse->EllipseRadiusFromAngle(angle) : 0;
}

double StraightnessMeasurementPointMulti::EvaluatePSD_Circle_Rad(double angle) const {
  if (!HasValues()) return 0;
  return std::cos(angle) * VerticalRawValue() - std::sin(angle) * HorizontalRawValue() - MeanRadius();
}

double StraightnessMeasurementPointMulti::EvaluatePSD_Ellipse_Rad(double angle) const {
  if (!HasValuesEllipse()) return HasValues() ? EvaluatePSD_Circle_Rad(angle) : NaN;
  return std::cos(angle) * VerticalRawValue() - std::sin(angle) * HorizontalRawValue() + ConstantTerm() -
         WeightedRadius(angle);
}

double StraightnessMeasurementPointMulti::GetRadialDeviationFromEllipse(int index) const {
  auto const& reading = *m_MeasurementRecords.at(index);
  return reading.ValueY - EvaluatePSD_Ellipse_Rad(Radians(reading.Angle));
}

double StraightnessMeasurementPointMulti::GetRadialDeviationFromEllipse(StraightnessReading const& reading) const {
  if (SingularMeasurementValuesEllipse() || SingularMeasurementValuesCircle()) return NaN;
  return reading->ValueY - EvaluatePSD_Ellipse_Rad(Radians(reading->Angle));
}

double StraightnessMeasurementPointMulti::GetRadialDeviationFromCircle(StraightnessReading const& reading) const {
  return reading->ValueY - EvaluatePSD_Circle_Rad(Radians(reading->Angle));
}

double StraightnessMeasurementPointMulti::GetRadialDeviationFromCircle(double angle) const {
  return EvaluatePSD_Ellipse_Rad(angle) - EvaluatePSD_Circle_Rad(angle);
}

MultiPointLiveMode StraightnessMeasurementPointMulti::LiveMode() const {
  return LiveModeOf(m_LiveHorizontal, m_LiveVertical);
}

bool StraightnessMeasurementPointMulti::IsVerticalLiveCompensation(double angleDegrees) {
  double const angle = std::fmod(std::fmod(angleDegrees, 360) + 360, 360);
  return angle > 315 || angle < 45 || (angle > 135 && angle < 225);
}

void StraightnessMeasurementPointMulti::SetLiveAnyAngle(StraightnessReading const& reading) {
  double const angle = Radians(reading->Angle);
  double const value = WeightedRadius(angle) + (reading->ValueY - ConstantTerm());
  if (IsVerticalLiveCompensation(reading->Angle)) {
    m_LiveVertical = reading;
    SetVerticalRawValue((value + std::sin(angle) * HorizontalRawValue()) / std::cos(angle));
    m_PreviousLive = PreviousLive::Vertical;
  } else {
    m_LiveHorizontal = reading;
    SetHorizontalRawValue((value - std::cos(angle) * VerticalRawValue()) / -std::sin(angle));
    m_PreviousLive = PreviousLive::Horizontal;
  }
}

void StraightnessMeasurementPointMulti::SetLiveVerticalHorizontal(StraightnessReading reading1,
                                                                  StraightnessReading reading2) {
  double const angle1 = Radians(reading1->Angle), angle2 = Radians(reading2->Angle);
  double const s1 = std::sin(angle1), c1 = std::cos(angle1);
  double const s2 = std::sin(angle2), c2 = std::cos(angle2);
  double const u1 = reading1->ValueY - ConstantTerm() + WeightedRadius(angle1);
  double const u2 = reading2->ValueY - ConstantTerm() + WeightedRadius(angle2);
  double const det = s1 * c2 - c1 * s2;
  SetVerticalRawValue((s1 * u2 - s2 * u1) / det);
  SetHorizontalRawValue((c1 * u2 - c2 * u1) / det);
  if (!IsVerticalLiveCompensation(reading1->Angle)) std::swap(reading1, reading2);
  m_LiveVertical = std::move(reading1);
  m_LiveHorizontal = std::move(reading2);
}

void StraightnessMeasurementPointMulti::SetQuillo(StraightnessReading const& reading) {
  bool const isVertical = IsVerticalLiveCompensation(reading->Angle);
  if (isVertical && m_PreviousLive == PreviousLive::Horizontal) {
    SetLiveVerticalHorizontal(m_LiveHorizontal, reading);
    m_PreviousLive = PreviousLive::Vertical;
  } else if (!isVertical && m_PreviousLive == PreviousLive::Vertical) {
    SetLiveVerticalHorizontal(reading, m_LiveVertical);
    m_PreviousLive = PreviousLive::Horizontal;
  } else {
    SetLiveAnyAngle(reading);
  }
}

void StraightnessMeasurementPointMulti::ForgetLive() {
  m_LiveHorizontal = m_LiveVertical = nullptr;
  m_PreviousLive = PreviousLive::Never;
}

void StraightnessMeasurementPointMulti::ClearLive() {
  ForgetLive();
  ReCalculatePosition();
}

void StraightnessMeasurementPointMulti::ClearAll() {
  m_MeasurementRecords.clear();
  ReCalculatePosition();
}

}  // namespace Kavrel::Orvo
