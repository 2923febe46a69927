#pragma once

#include <QColor>
#include <memory>
#include <optional>

#include "foundation/NotifyPropertyChangedBase.h"
#include "foundation/units/UnitAndResolutionHandler.h"
#include "gui/framework/ForViews.h"

namespace Kavrel::Orvo {

enum class DataSeriesType { LineSeries, ColumnSeries };

// A band across a graph, such as a tolerance. The limits are in the user's unit.
struct HorizontalMarkings {
  QColor LineColor, BackgroundColor;
  double UpperLimit, LowerLimit;
};

// One series of a GraphWidgetVM, with its statistics.
class DataSeriesVM : public NotifyPropertyChangedBase {
  Q_OBJECT
  FOR_VIEWS
  // The name in the legend and at the y axis.
  NOTIFIED(QString, Key)
  // The series is drawn.
  NOTIFIED(bool, Use)
  NOTIFIED(QColor, Color)
  // Series of one group share a y axis.
  NOTIFIED(int, AxisGroup)
  // An index into ConvertedValues.
  NOTIFIED(std::optional<int>, SelectedIndex)
  Q_PROPERTY(QString UnitText READ UnitText NOTIFY ValuesChanged)
  Q_PROPERTY(QString MinimumValue READ MinimumValue NOTIFY ValuesChanged)
  Q_PROPERTY(QString MaximumValue READ MaximumValue NOTIFY ValuesChanged)
  Q_PROPERTY(QString AverageValue READ AverageValue NOTIFY ValuesChanged)
  Q_PROPERTY(QString StandardDeviation READ StandardDeviation NOTIFY ValuesChanged)

 public:
  DataSeriesVM(Orvo::Quantity quantity, Orvo::Classification classification, UnitAndResolutionHandler const& units)
      : m_Quantity(quantity), m_Classification(classification), m_Units(units) {}

  DataSeriesType Type = DataSeriesType::LineSeries;
  // In system units, for the statistics. After a change, give the series to its graph again.
  std::vector<double> Values;
  // As drawn: the value in the user's unit, and the position on the x axis.
  std::vector<std::pair<double, double>> ConvertedValues;
  // Appends a value in system units to both lists.
  void Append(double value, double x);
  Q_SIGNAL void ValuesChanged();

  // Of the y axis that the series begins, in the user's unit.
  double MinimumAxisLength = 0;
  // NaN: automatic.
  double XMajorStep = NAN, XMinorStep = NAN;
  std::function<QString(double)> XAxisLabelFormatter;
  std::vector<Orvo::HorizontalMarkings> HorizontalMarkings;

  static bool HasValue(double value) { return !std::isnan(value); }
  QString UnitText() const { return m_Units.GetDefaultUnitString(m_Quantity, m_Classification); }
  // These three need at least two entries.
  QString MinimumValue() const;
  QString MaximumValue() const;
  QString AverageValue() const;
  QString StandardDeviation() const;

 private:
  std::vector<double> Numbers(std::size_t minimumEntries) const;
  QString Text(double value) const { return m_Units.ViewString(value, m_Quantity, m_Classification); }

  Orvo::Quantity const m_Quantity;
  Orvo::Classification const m_Classification;
  UnitAndResolutionHandler const& m_Units;
};

using DataSeriesList = std::vector<std::shared_ptr<DataSeriesVM>>;

}  // namespace Kavrel::Orvo
