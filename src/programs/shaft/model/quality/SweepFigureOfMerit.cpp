/*
 * Rates a sweep in percent by the angle covered, the scatter of the fit, temperature drift,
 * evenness of speed and turning back. RawData feeds new values into m_Rotation, which keeps the
 * unwrapped angles, spline points and direction, so a running sweep is not read from the start
 * each time. Fit, temperature and evenness are calculated on demand and stored. Appended values
 * clear only these three; any other change needs SetDirty, which drops the rotation too.
 */
#include "programs/shaft/model/quality/SweepFigureOfMerit.h"

#include <algorithm>
#include <array>

#include "calculations/numerics/CubicSpline.h"
#include "calculations/numerics/Statistics.h"
#include "foundation/types/MathA.h"
#include "programs/shaft/model/CalcObjectSync.h"
#include "programs/shaft/model/ShaftMeasurementInstance.h"
#include "programs/shaft/model/quality/MultiPointFigureOfMerit.h"

namespace Kavrel::Orvo::Shaft {
namespace {

constexpr double SplineTimeConstant = 0.5;  // s between the points of the spline, at least
constexpr double TurnBackLimit = 2.5;       // degrees

// NaN stays NaN.
double ClampedPercent(double value) { return std::clamp(value, 0.0, 100.0); }

}  // namespace

void SweepFigureOfMerit::Rotation::Add(double time, double inclination) {
  if (!std::isfinite(inclination)) return;
  double const angle =
      Angles.empty() ? inclination : Angles.back() + MathA::AdjustAngle180(inclination - Angles.back());
  Times.push_back(time);
  Angles.push_back(angle);
  // Spline points are at least half a second apart: times 0, 0.2, 0.4, 0.6 and 1.1 leave 0, 0.6
  // and 1.1. A NaN time fails both tests and never becomes a spline point.
  if (SplineTimes.empty() ? !std::isnan(time) : time >= SplineTimes.back() + SplineTimeConstant) {
    SplineTimes.push_back(time);
    SplineAngles.push_back(angle);
  }
  Lowest = std::fmin(Lowest, angle);
  Highest = std::fmax(Highest, angle);
  FollowDirection(angle);
}

void SweepFigureOfMerit::Rotation::FollowDirection(double angle) {
  using enum Direction;
  if (Turning == Unknown) {
    if (std::abs(Angles.front() - angle) <= TurnBackLimit) return;
    // Falling angles count as Pos and rising ones as Neg, once the angle is more than 2.5 degrees
    // from the start.
    Turning = angle < Angles.front() ? Pos : Neg;
    Furthest = angle;
  } else if (Turning == Pos) {
    Furthest = std::min(Furthest, angle);
    // Turning back is measured from the furthest angle, so small reversals do not add up. After
    // -40 an angle of -38 passes, but -37 is an error. The error states have no branch here and
    // last until the rotation is reset.
    if (angle - Furthest > TurnBackLimit) Turning = PosWithError;
  } else if (Turning == Neg) {
    Furthest = std::max(Furthest, angle);
    if (Furthest - angle > TurnBackLimit) Turning = NegWithError;
  }
}

void SweepFigureOfMerit::OnValuesAppended() {
  m_Fit.reset();
  m_Temperature.reset();
  m_SpeedAndEvenness.reset();
}

void SweepFigureOfMerit::SetDirty() {
  OnValuesAppended();
  // Lets RawData begin again with the first value, as those already read may have changed.
  m_Rotation = {};
}

SweepFigureOfMerit::Rotation const& SweepFigureOfMerit::RawData() const {
  ValuePairs const values = m_Instance.ValuesCollection().Values();
  // The counter is a reference to the member, so each call goes on where the last one stopped.
  for (auto& i = m_Rotation.ValuesRead; i < values.size(); ++i) {
    auto const& stamp = values[i].TimeStamp;
    double const milliseconds = stamp ? static_cast<double>(stamp->toMSecsSinceEpoch()) : NAN;
    // Times count from the first value. If that has no time stamp, all times are NaN, no spline
    // points arise and the speed quality is 0.
    if (i == 0) m_Rotation.StartMilliseconds = milliseconds;
    m_Rotation.Add((milliseconds - m_Rotation.StartMilliseconds) / 1000, values[i].Unit2value.Incl);
  }
  return m_Rotation;
}

OffsetAngle const& SweepFigureOfMerit::OffsetAngle() const {
  // The returned reference ends with the stored fit, which OnValuesAppended and SetDirty delete.
  if (!m_Fit) {
    m_Fit = std::make_unique<Orvo::OffsetAngle>();
    m_Fit->SetMeasurementPoints(
        CreateOffsetAngleDataPairs(m_Instance.ActiveValuesCollection(), MeasurementMethod::Sweep, ZeroInclinometer));
  }
  return *m_Fit;
}

double SweepFigureOfMerit::RotationAngleQuality() const {
  auto const& rotation = RawData();
  if (rotation.Angles.size() < 3) return NAN;
  double const range = std::min(rotation.Highest - rotation.Lowest, 360.0);
  // A range of 90 degrees gives about 66, 180 about 99, and a full turn is clamped to 100.
  return ClampedPercent(0.66 * range - 0.00107 * range * range + 15);
}

double SweepFigureOfMerit::AcquiredAccuracyQuality() const {
  if (m_Instance.ValuesCount() < 3) return NAN;
  double const error = std::max(OffsetAngle().STDerror_M(), OffsetAngle().STDerror_S());
  // The worse detector decides: an error of 0.02 costs 22.2 points.
  return ClampedPercent(100 - 55500 * error * error);
}

double SweepFigureOfMerit::TemperatureQuality() const {
  if (m_Instance.ValuesCount() < 2) return NAN;
  if (!m_Temperature) {
    double const drift = MultiPointFigureOfMerit::TemperatureDrift(m_Instance.ValuesCollection().Values());
    // A NaN drift fails the comparison and gives 100.
    m_Temperature = drift >= 0.5 ? 100 * std::exp(-0.14 * drift) : 100;
  }
  return *m_Temperature;
}

SweepFigureOfMerit::Direction SweepFigureOfMerit::RotationDirection() const { return RawData().Turning; }

double SweepFigureOfMerit::RotationDirectionQuality() const {
  auto const& rotation = RawData();
  if (rotation.Angles.size() < 3) return NAN;
  return rotation.Turning == Direction::PosWithError || rotation.Turning == Direction::NegWithError ? 19 : 100;
}

double SweepFigureOfMerit::SpeedAndEvennessQuality() const {
  if (!m_SpeedAndEvenness) m_SpeedAndEvenness = CalculateSpeedAndEvenness();
  return *m_SpeedAndEvenness;
}

double SweepFigureOfMerit::CalculateSpeedAndEvenness() const {
  auto const& rotation = RawData();
  if (rotation.SplineTimes.size() < 2) return 0;
  if (rotation.Times.size() < 3) return NAN;

  CubicSpline const spline(rotation.SplineTimes, rotation.SplineAngles);
  double speed = 0, acceleration = 0;
  std::vector<double> deviations;
  for (std::size_t i = 0; i < rotation.Times.size(); ++i) {
    // Leaves out NaN times and those after the last spline point, where the curve has no support.
    if (!(rotation.Times[i] <= rotation.SplineTimes.back())) continue;
    auto const point = spline.At(rotation.Times[i]);
    speed = std::max(speed, std::abs(point.FirstDerivative));
    acceleration = std::max(acceleration, std::abs(point.SecondDerivative));
    // How far the true angle strays from the smooth curve, in degrees; a standard deviation of 10
    // brings that part down to 0.
    deviations.push_back(point.Value - rotation.Angles[i]);
  }
  double const unevenness = Statistics::StandardDeviation(deviations);
  // Each part is clamped before averaging, so a very bad one costs at most a third. A top speed of
  // 100 degrees per second gives 80 for its part.
  return (ClampedPercent(100 - 0.002 * speed * speed) + ClampedPercent(100 - 0.0019 * acceleration * acceleration) +
          ClampedPercent(100 - unevenness * unevenness)) /
         3;
}

double SweepFigureOfMerit::TotalFigureOfMerit() const {
  std::array const qualities{RotationAngleQuality(), AcquiredAccuracyQuality(), TemperatureQuality(),
                             SpeedAndEvennessQuality(), RotationDirectionQuality()};
  bool const anyIsPoor = std::ranges::any_of(qualities, [](double quality) { return quality < 80; });
  // The angle quality stands alone if nothing is below 80, or if it is itself below 40 or NaN, so
  // that good other figures cannot lift a sweep that is too short. Otherwise the average counts:
  // 95, 100, 100, 100 and 19 give 82.8.
  return anyIsPoor && qualities.front() >= 40 ? Statistics::Average(qualities) : qualities.front();
}

}  // namespace Kavrel::Orvo::Shaft
