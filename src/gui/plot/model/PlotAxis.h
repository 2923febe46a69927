#pragma once

#include <QPen>
#include <QString>
#include <cmath>
#include <functional>

#include "foundation/types/ColorConstants.h"

class QDateTime;

namespace Kavrel::Orvo {

enum class AxisPosition { Bottom, Left, Right };

// The smallest and largest of some values. Values that are not finite are ignored.
struct ValueRange {
  double Minimum = NAN, Maximum = NAN;

  void Include(double value);
  bool IsEmpty() const { return std::isnan(Minimum); }
};

// A linear axis. NaN means automatic. Lengths are in view units.
struct PlotAxis {
  AxisPosition Position = AxisPosition::Left;
  QString Key{};
  QString Title{};
  double Minimum = NAN, Maximum = NAN;
  // Fractions of the data's range that are added at an automatic end.
  double MinimumPadding = 0.02, MaximumPadding = 0.02;
  // An automatic range is at least this long, with the data in its middle.
  double MinimumLength = 0;
  bool IsVisible = true;
  // Runs from right to left, or from top to bottom.
  bool IsReversed = false;
  // Category i is centred on the value i and labelled i + 1.
  bool IsCategory = false;

  double MajorStep = NAN, MinorStep = NAN;
  // The wanted distance between automatic major ticks.
  double IntervalLength = 60;
  bool ShowLabels = true;
  // Labels a value with the opposite sign, for data that is drawn upside down.
  bool HasOppositeLabels = false;
  std::function<QString(double)> LabelFormatter{};
  double FontSize = NAN;
  // The room for labels and title beside a vertical axis.
  double Width = NAN;

  // Along the axis: 0 is the left or lower end.
  double TitlePosition = 0.5;
  // From the labels outwards. A negative distance puts the title into the plot area.
  double TitleDistance = 4;
  // Of a vertical axis: the title is read from bottom to top.
  bool IsTitleRotated = true;

  QColor TextColor = ColorConstants::Ink, TitleColor = ColorConstants::Ink,
         AxislineColor = ColorConstants::BackgroundAccent;
  QPen MajorGridline{Qt::NoPen}, MinorGridline{Qt::NoPen};
  std::vector<double> ExtraGridlines{};
  QPen ExtraGridline{QColor(Qt::gray), 1};

  bool IsVertical() const { return Position != AxisPosition::Bottom; }
  // The range that is shown for this data. It always has a finite, positive length.
  ValueRange ActualRange(ValueRange const& data = {}) const;
};

// A time axis counts days of the local calendar. Summer time does not move it.
namespace DateTimeAxis {
double ToDouble(QDateTime const& time);
// A bottom axis whose labels have a format of QDateTime, such as "HH:mm". They follow the clock, also when summer time
// begins or ends after `start`.
PlotAxis Create(QString const& format, QDateTime const& start);
}  // namespace DateTimeAxis

// An axis as it is laid out on the screen.
struct AxisScale {
  PlotAxis Axis;
  double ActualMinimum = 0, ActualMaximum = 1;
  double ActualMajorStep = 1, ActualMinorStep = 1;
  double ScreenMinimum = 0, ScreenMaximum = 1;
  // From the edge of the plot area, for the second axis of a side.
  double Offset = 0;

  // `from` is the left or lower end on the screen.
  void Place(double from, double to);
  double Transform(double value) const;
  double InverseTransform(double screen) const;
  std::vector<double> MajorTicks() const { return Ticks(ActualMajorStep); }
  std::vector<double> MinorTicks() const { return Ticks(ActualMinorStep); }
  QString Label(double value) const;

 private:
  std::vector<double> Ticks(double step) const;
};

}  // namespace Kavrel::Orvo
