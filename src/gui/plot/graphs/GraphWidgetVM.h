#pragma once

#include "gui/plot/PlotVM.h"
#include "gui/plot/graphs/DataSeriesVM.h"

namespace Kavrel::Orvo {

// Draws data series as lines or columns. Its view is GraphWidget.qml; a report takes a copy of Model after SetSeries.
class GraphWidgetVM : public PlotVM {
  Q_OBJECT
  FOR_VIEWS
  Q_PROPERTY(QVariantList Series READ GetSeries NOTIFY SeriesChanged)
  // Run after a series' Use was toggled.
  COMMAND(CheckedCommand, [this] { UpdateGraph(); })

 public:
  static constexpr std::size_t FewValuesLimit = 20, DecimationLimit = 1000;

  // Set these before the series.
  bool UseDecimation = true;
  bool ShowGridlines = false;
  bool HighlightSelected = false;
  // The margin on a side with a y axis. NaN: automatic.
  double AxisLabelDistance = NAN;
  // When valid, the colour of every series.
  QColor Color;

  DataSeriesList const& Series() const { return m_Series; }
  // Assigns the colours and rebuilds the plot.
  void SetSeries(DataSeriesList series);
  Q_SIGNAL void SeriesChanged();

  void AssignColors();
  // Without series the previous plot stays.
  void UpdateGraph();

 private:
  QVariantList GetSeries() const;
  PlotModel GeneratePlotModel() const;
  void GenerateAndAddYAxis(PlotModel& model, DataSeriesVM const& series) const;
  void AddSeries(PlotModel& model, DataSeriesVM const& series, bool hasFewValues, bool showLabels) const;

  DataSeriesList m_Series;
};

}  // namespace Kavrel::Orvo
