#include "programs/shaft/details/DetailGraphs.h"

#include <QtMath>

#include "calculations/numerics/Transforms.h"
#include "devices/services/filters/SmoothingFilters.h"
#include "foundation/texts/Lexicon.h"
#include "foundation/types/MathA.h"
#include "foundation/units/UnitAndResolutionHandler.h"
#include "gui/framework/look/Sizes.h"
#include "gui/plot/PlotStyler.h"
#include "programs/shaft/model/ContinuousAngleAdjuster.h"

namespace Kavrel::Orvo::Shaft {
namespace {

// M on the left axis in red, S on the right one in black. With values it has their two empty series, S first.
PlotModel TwoDetectorGraph(bool hasValues, QString const& mAxis, QString const& sAxis, PlotAxis const& bottom) {
  PlotModel model;
  model.DefaultFontSize = model.Legend.FontSize = FontSizes::TableHeader;
  model.Axes = {{.Position = AxisPosition::Left, .Key = "Primary", .Title = mAxis},
                {.Position = AxisPosition::Right, .Key = "Secondary", .Title = sAxis},
                bottom};
  if (!hasValues) return model;
  for (bool const isS : {true, false}) {
    auto& series = model.Series.Add<ScatterSeries>();
    series.Title = isS ? "S " : "M ";
    series.YAxisKey = isS ? "Secondary" : "Primary";
    series.Color = isS ? Qt::black : Qt::red;
  }
  return model;
}

PlotSeries& AddMarkedSeries(PlotModel& model, bool hasLine, QString const& title, QColor color, QColor fill) {
  auto const add = [&](auto series) -> PlotSeries& {
    series.Title = title;
    series.Color = color;
    series.Marker = {.IsVisible = true, .Fill = fill};
    return model.Series.Add(std::move(series));
  };
  return hasLine ? add(LineSeries()) : add(ScatterSeries());
}

// The first value with a time stamp, if there is any.
DetectorValuePair const& FirstStamped(ValuePairs values) {
  auto const found = std::ranges::find_if(values, [](auto const& value) { return value.TimeStamp.has_value(); });
  return found != values.end() ? *found : values.front();
}

PlotModel Shaped(PlotModel model) {
  PlotStyler::Shape(model);
  return model;
}

}  // namespace

double SecondsBetween(DetectorValuePair const& from, DetectorValuePair const& to) {
  return from.TimeStamp && to.TimeStamp ? static_cast<double>(from.TimeStamp->msecsTo(*to.TimeStamp)) / 1000 : NAN;
}

PlotAxis DetailGraphs::BottomAxis(char const* titleKey) const {
  return {.Position = AxisPosition::Bottom, .Title = m_Lexicon[titleKey]};
}

double DetailGraphs::FittedReading(DetectorPosition const& position, double inclination) const {
  double const angle = qDegreesToRadians(inclination - m_ZeroInclinometer);
  return position.Dr + std::cos(angle) * position.Y - std::sin(angle) * position.X;
}

double DetailGraphs::UserLength(double value) const {
  return m_Units.ConvertSystemToUserDefaultUnit(value, Quantity::Length, Classification::Small);
}

double DetailGraphs::SmallestShownLength() const {
  return std::pow(10, -m_Units.GetDefaultNumberOfDecimals(Quantity::Length, Classification::Small));
}

PlotModel DetailGraphs::SweepFit(ValuePairs values, OffsetAnglePosition const& fit) const {
  return Fit(values, fit, m_Lexicon["SweepDetails_M_Axis"], m_Lexicon["SweepDetails_S_Axis"], true);
}

PlotModel DetailGraphs::MultiPointFit(ValuePairs values, OffsetAnglePosition const& fit) const {
  return Fit(values, fit, "M Axis", "S Axis", false);
}

PlotModel DetailGraphs::Fit(ValuePairs values, OffsetAnglePosition const& fit, QString const& mAxis,
                            QString const& sAxis, bool showNumbers) const {
  PlotModel model = TwoDetectorGraph(!values.empty(), mAxis, sAxis, BottomAxis("SweepDetails_Angle"));
  if (values.empty()) return model;
  for (bool const isS : {true, false}) {
    auto const detector = [isS](DetectorValuePair const& pair) { return isS ? pair.SUnit() : pair.MUnit(); };
    DetectorPosition const& position = isS ? fit.Stationary : fit.Movable;
    double const first = detector(values.front()).Y;
    PlotSeries& points = model.Series[isS ? 0 : 1];
    for (auto const& value : values) {
      points.Points.emplace_back(MathA::AdjustAngle180(detector(value).Incl), detector(value).Y - first);
    }
    auto& curve =
        model.Series.Add(FunctionSeries([&](double t) { return FittedReading(position, t) - first; }, -180, 180, 5));
    curve.YAxisKey = points.YAxisKey;
    curve.Color = points.Color;
    curve.Title = isS ? "Fitted S" : "Fitted M";
    if (showNumbers) curve.Title += QString::asprintf(" X=%.3f Y=%.3f dr=%.3f", position.X, position.Y, position.Dr);
  }
  return model;
}

PlotModel DetailGraphs::OverTime(ValuePairs values, float DetectorValue::*reading) const {
  PlotModel model = TwoDetectorGraph(!values.empty(), m_Lexicon["SweepDetails_M_Axis"],
                                     m_Lexicon["SweepDetails_S_Axis"], BottomAxis("SweepDetails_Time"));
  if (values.empty()) return model;
  DetectorValuePair const& first = FirstStamped(values);
  for (auto const& value : values) {
    if (!value.TimeStamp) continue;
    double const milliseconds = 1000 * SecondsBetween(first, value);
    model.Series[0].Points.emplace_back(milliseconds, value.SUnit().*reading);
    model.Series[1].Points.emplace_back(milliseconds, value.MUnit().*reading);
  }
  return model;
}

PlotModel DetailGraphs::Residuals(ValuePairs values, OffsetAnglePosition const& fit) const {
  if (values.empty()) return Shaped({});
  QColor const& sColor = ColorConstants::ActiveBrightAccent;
  QColor const& mColor = ColorConstants::ActiveBright;
  PlotModel model;
  bool const hasLine = values.size() <= MaxValuesWithLine;
  PlotSeries& s = AddMarkedSeries(model, hasLine, "S", sColor, sColor);
  PlotSeries& m = AddMarkedSeries(model, hasLine, "M", mColor, mColor);
  ContinuousAngleAdjuster sAngle(values.front().SUnit().Incl), mAngle(values.front().MUnit().Incl);
  mAngle.Sync(sAngle);
  double largest = 0;
  for (auto const& value : values) {
    double const a = sAngle.Adjust(value.SUnit().Incl), b = mAngle.Adjust(value.MUnit().Incl);
    s.Points.emplace_back(a, UserLength(value.SUnit().Y - FittedReading(fit.Stationary, a)));
    m.Points.emplace_back(b, -UserLength(value.MUnit().Y - FittedReading(fit.Movable, b)));
    largest = std::fmax(largest, std::fmax(std::abs(s.Points.back().y()), std::abs(m.Points.back().y())));
  }
  double const range = Transforms::RoundToSemiLog(std::max(1.2 * largest, SmallestShownLength()));
  QString const unit = m_Units.GetDefaultUnitString(Quantity::Length, Classification::Small);
  model.Axes = {{.Position = AxisPosition::Right,
                 .Title = m_Lexicon["SweepDetails_Measurement_Error"] + " (" + unit + ')',
                 .Minimum = -range,
                 .Maximum = range},
                BottomAxis("SweepDetails_Angle")};
  return Shaped(std::move(model));
}

PlotModel DetailGraphs::Speed(ValuePairs values) const {
  PlotModel model;
  model.Axes = {{.Position = AxisPosition::Right, .Title = m_Lexicon["SweepDetails_Speed"]},
                BottomAxis("SweepDetails_Angle")};
  if (values.empty()) return Shaped(std::move(model));
  PlotSeries& series =
      AddMarkedSeries(model, values.size() <= MaxValuesWithLine, {}, ColorConstants::ActiveBrightAccent, Qt::black);
  ContinuousAngleAdjuster angle(values.front().SUnit().Incl);
  AverageFilter mean(5);
  double fastest = 0;
  for (std::size_t i = 1; i < values.size(); ++i) {
    double const x = angle.Adjust(values[i].SUnit().Incl);
    double const seconds = SecondsBetween(values[i - 1], values[i]);
    double const speed = MathA::AngleDiff(values[i].Angle(), values[i - 1].Angle()) / seconds;
    if (!(seconds > 0) || !std::isfinite(speed)) continue;
    series.Points.emplace_back(x, mean.GetFilteredValue(speed, speed));
    fastest = std::max(fastest, series.Points.back().y());
  }
  model.Axes[0].Maximum = std::max(250.0, Transforms::RoundToSemiLog(fastest));
  return Shaped(std::move(model));
}

PlotModel DetailGraphs::Errors(std::span<DetectorValuePairWithOffsetAngleError const> values) const {
  if (values.size() <= 2) return Shaped({});
  PlotModel model;
  QString const title = m_Lexicon["SweepDetails_Measurement_Error"];
  PlotSeries& series =
      AddMarkedSeries(model, true, title, ColorConstants::ActiveBrightAccent, ColorConstants::ActiveBrightAccent);
  double largest = SmallestShownLength();
  for (auto const& value : values) {
    double const angleError =
        m_Units.ConvertSystemToUserDefaultUnit(value.AngleError, Quantity::Angle, Classification::Small);
    series.Points.emplace_back(value.Angle(), std::hypot(UserLength(value.OffsetError), angleError));
    largest = std::fmax(largest, series.Points.back().y());
  }
  std::ranges::stable_sort(series.Points, {}, &QPointF::x);
  model.Axes = {{.Position = AxisPosition::Right,
                 .Key = "Primary",
                 .Title = title,
                 .Minimum = 0,
                 .Maximum = Transforms::RoundToSemiLog(largest)},
                BottomAxis("SweepDetails_Angle")};
  return Shaped(std::move(model));
}

PlotModel DetailGraphs::Rotation(ValuePairs values) {
  PlotModel model;
  if (values.empty()) return model;
  auto& series = model.Series.Add<LineSeries>();
  DetectorValuePair const& first = FirstStamped(values);
  ContinuousAngleAdjuster angle(values.front().SUnit().Incl);
  for (auto const& value : values) {
    double const turned = angle.Adjust(value.SUnit().Incl);
    if (value.TimeStamp) series.Points.emplace_back(SecondsBetween(first, value), turned);
  }
  return model;
}

}  // namespace Kavrel::Orvo::Shaft
