#include "gui/plot/model/PlotAxis.h"

#include <QDateTime>

namespace Kavrel::Orvo {
namespace {

constexpr double MillisecondsPerDay = 86'400'000;

// The smallest of 1, 2, 5, 10, 20 … that is at least the wanted step.
double RoundStep(double wanted) {
  double const magnitude = std::pow(10, std::floor(std::log10(wanted)));
  for (double const factor : {1, 2, 5}) {
    if (factor * magnitude >= wanted * (1 - 1e-9)) return factor * magnitude;
  }
  return 10 * magnitude;
}

int DecimalsOfStep(double step) {
  int decimals = 0;
  for (; decimals < 12 && std::abs(step - std::round(step)) > 1e-6 * step; ++decimals) step *= 10;
  return decimals;
}

}  // namespace

void ValueRange::Include(double value) {
  if (!std::isfinite(value)) return;
  Minimum = std::fmin(Minimum, value);
  Maximum = std::fmax(Maximum, value);
}

ValueRange PlotAxis::ActualRange(ValueRange const& data) const {
  if (IsCategory) return {-0.5, std::fmax(data.Maximum, 0) + 0.5};
  bool const hasMinimum = std::isfinite(Minimum), hasMaximum = std::isfinite(Maximum);
  double low = hasMinimum ? Minimum : data.IsEmpty() ? 0 : data.Minimum;
  double high = hasMaximum ? Maximum : data.IsEmpty() ? low + 1 : data.Maximum;
  if (double const missing = MinimumLength - (high - low); missing > 0 && !hasMinimum && !hasMaximum) {
    low -= missing / 2;
    high += missing / 2;
  }
  if (double const length = high - low; length > 1e-12 * std::abs(high)) {
    if (data.IsEmpty()) return {low, high};
    return {hasMinimum ? low : low - MinimumPadding * length, hasMaximum ? high : high + MaximumPadding * length};
  }
  // A single value, or data beyond the fixed end.
  double const anchor = hasMaximum && !hasMinimum ? high : low;
  double const room = anchor == 0 ? 1 : std::abs(anchor) / 2;
  return {hasMinimum ? anchor : anchor - room, hasMaximum && !hasMinimum ? anchor : anchor + room};
}

double DateTimeAxis::ToDouble(QDateTime const& time) {
  return static_cast<double>(QDateTime(time.date(), time.time(), Qt::UTC).toMSecsSinceEpoch()) / MillisecondsPerDay;
}

PlotAxis DateTimeAxis::Create(QString const& format, QDateTime const& start) {
  return {.Position = AxisPosition::Bottom, .LabelFormatter = [format, start](double days) {
            return start.addMSecs(std::llround((days - ToDouble(start)) * MillisecondsPerDay)).toString(format);
          }};
}

void AxisScale::Place(double from, double to) {
  ScreenMinimum = Axis.IsReversed ? to : from;
  ScreenMaximum = Axis.IsReversed ? from : to;
  double const intervals = std::max(2.0, std::abs(to - from) / Axis.IntervalLength);
  double automatic = RoundStep((ActualMaximum - ActualMinimum) / intervals);
  // A single label gives no scale. The next smaller round step fits at least twice.
  if (Ticks(automatic).size() < 2) automatic = RoundStep(automatic * 0.4);
  ActualMajorStep = Axis.MajorStep > 0 ? Axis.MajorStep : Axis.IsCategory ? std::max(1.0, automatic) : automatic;
  ActualMinorStep = Axis.MinorStep > 0 ? Axis.MinorStep : ActualMajorStep / 5;
}

double AxisScale::Transform(double value) const {
  return std::lerp(ScreenMinimum, ScreenMaximum, (value - ActualMinimum) / (ActualMaximum - ActualMinimum));
}

double AxisScale::InverseTransform(double screen) const {
  return std::lerp(ActualMinimum, ActualMaximum, (screen - ScreenMinimum) / (ScreenMaximum - ScreenMinimum));
}

std::vector<double> AxisScale::Ticks(double step) const {
  double const first = std::ceil(ActualMinimum / step - 1e-6), last = std::floor(ActualMaximum / step + 1e-6);
  std::vector<double> ticks;
  // More ticks than pixels would only fill the area.
  if (!(last - first <= std::abs(ScreenMaximum - ScreenMinimum))) return ticks;
  for (int i = 0; i <= last - first; ++i) ticks.push_back((first + i) * step);
  return ticks;
}

QString AxisScale::Label(double value) const {
  if (!Axis.ShowLabels) return {};
  if (Axis.LabelFormatter) return Axis.LabelFormatter(value);
  if (Axis.IsCategory) return QString::number(std::llround(value) + 1);
  QString const digits = QString::number(std::abs(value), 'f', DecimalsOfStep(ActualMajorStep));
  return (Axis.HasOppositeLabels ? -value : value) < 0 ? QChar(0x2212) + digits : digits;
}

}  // namespace Kavrel::Orvo
