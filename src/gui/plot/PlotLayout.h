#pragma once

#include "gui/plot/model/PlotModel.h"

namespace Kavrel::Orvo {

// The positions of the parts of a plot at a given size.
class PlotLayout {
 public:
  // From the plot area to the labels.
  static constexpr double LabelDistance = 8;
  static constexpr double LegendSymbolWidth = 24;

  struct LegendEntry {
    // Index of the series; -1 for the legend's title.
    int Series;
    QRectF Bounds;
  };

  PlotLayout(PlotModel const& model, QSizeF const& size);

  // For a series or an annotation with this key. Valid as long as the layout.
  PlotTransform For(QString const& yAxisKey = {}) const;
  // Across the axis: the widest label of a vertical axis, the line height of a horizontal one.
  static double LabelExtent(AxisScale const& scale);

  QSizeF const Size;
  QRectF TitleArea, PlotArea;
  // The model's axes with their font size, then the default ones.
  std::vector<AxisScale> Axes;
  QFont LegendFont;
  std::vector<LegendEntry> Legend;

 private:
  std::size_t XAxisIndex() const;
  std::size_t YAxisIndex(QString const& key) const;
  void ScaleAxes(PlotModel const& model);
  double PlaceLegend(PlotModel const& model);
  double StackAxes(AxisPosition side);
};

}  // namespace Kavrel::Orvo
