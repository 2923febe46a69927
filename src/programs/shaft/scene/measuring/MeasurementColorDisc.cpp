#include "programs/shaft/scene/measuring/MeasurementColorDisc.h"

#include <algorithm>
#include <array>
#include <cmath>

#include "foundation/types/MathA.h"

namespace Kavrel::Orvo::Shaft {
namespace {

constexpr double BlockedWidth = 90;

int Degree(int index) { return (index % 360 + 360) % 360; }

QColor Blend(QColor from, QColor to, double part) {
  float const t = std::clamp(part, 0.0, 1.0);
  return QColor::fromRgbF(std::lerp(from.redF(), to.redF(), t), std::lerp(from.greenF(), to.greenF(), t),
                          std::lerp(from.blueF(), to.blueF(), t));
}

// Two thirds of the mean distance between neighbouring values.
float DipHalfWidth(std::vector<double> angles) {
  if (angles.size() < 2) return 20;
  std::ranges::sort(angles);
  double gaps = 0;
  for (std::size_t i = 1; i < angles.size(); ++i) gaps += MathA::AngleDiff(angles[i - 1], angles[i]);
  return std::clamp(gaps / (angles.size() - 1) * 0.67, 5.0, 60.0);
}

// Rises from 0 at the last value, against the rotation all the way round, to 1 at the place for the next value.
void ApplyRamp(std::array<float, 360>& weights, float last, float next, bool isUp) {
  float const from = isUp ? next : last;
  float to = isUp ? last : next;
  if (to < from) to += 360;
  for (int i = int(from); i < int(to); ++i) {
    float const part = (i - from) / (to - from);
    weights[Degree(i)] = std::min(weights[Degree(i)], isUp ? 1 - part : part);
  }
}

}  // namespace

QColor GetBlendedColor(double percentage, bool isMultiPoint) {
  double const middle = isMultiPoint ? 70 : 80;
  if (percentage >= middle) return Blend(DiscColors::Taken, DiscColors::Free, (percentage - middle) / (100 - middle));
  return Blend(isMultiPoint ? DiscColors::MultiPointBlocked : DiscColors::Blocked, DiscColors::Taken,
               percentage / middle);
}

bool IsTurnedForward(double first, double second) {
  first = MathA::AdjustAngle(first);
  second = MathA::AdjustAngle(second);
  return std::abs(first - second) < 180 ? second > first : second < first;
}

QList<QColor> SwayloDisc(Readings readings, double zeroOffset) {
  QList<QColor> colors;
  for (int x = 0; x < 360; ++x) {
    double distance = BlockedWidth;
    for (DetectorValuePair const& reading : readings)
      distance = std::fmin(distance, MathA::AngleDiff(x, zeroOffset - reading.SUnit().Incl));
    colors << GetBlendedColor(100 * distance / BlockedWidth, false);
  }
  return colors;
}

QList<QColor> MultiPointDisc(Readings readings, double zeroOffset) {
  std::vector<double> angles;
  for (DetectorValuePair const& reading : readings) {
    if (double const angle = reading.Angle() - zeroOffset; std::isfinite(angle)) angles.push_back(angle);
  }
  std::array<float, 360> weights;
  weights.fill(1);
  float const halfWidth = DipHalfWidth(angles);
  for (double const angle : angles) {
    for (float step = -halfWidth; step < halfWidth; ++step) {
      float& weight = weights[Degree(int(MathA::AdjustAngle(angle + step)))];
      weight = std::min(weight, std::abs(step / halfWidth));
    }
  }
  if (angles.size() > 1) {
    bool const isUp = IsTurnedForward(angles[0], angles[1]);
    float const last = MathA::AdjustAngle(angles.back());
    ApplyRamp(weights, last, MathA::AdjustAngle(isUp ? last + halfWidth : last - halfWidth), isUp);
  }
  QList<QColor> colors;
  for (int x = 0; x < 360; ++x) colors << GetBlendedColor(100 * weights[359 - x], true);
  return colors;
}

void SweepRecord::Follow(Readings readings, double zeroOffset) {
  if (readings.size() < m_ValuesRead) *this = {};
  for (DetectorValuePair const& reading : readings.subspan(m_ValuesRead)) {
    double const exact = MathA::AdjustAngle(zeroOffset - reading.Unit2value.Incl);
    if (std::isnan(exact)) continue;
    int const angle = std::min(int(std::nearbyint(exact)), 359);
    int delta = angle - m_LastAngle.value_or(angle);
    delta += delta > 180 ? -360 : delta <= -181 ? 360 : 0;
    for (int i = 0; i <= std::abs(delta); ++i) m_Colors[Degree(angle - 1 + (delta < 0 ? i : -i))] = DiscColors::Taken;
    m_LastAngle = angle;
  }
  m_ValuesRead = readings.size();
}

}  // namespace Kavrel::Orvo::Shaft
