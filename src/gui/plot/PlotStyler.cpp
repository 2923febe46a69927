#include "gui/plot/PlotStyler.h"

#include "gui/framework/look/Sizes.h"

namespace Kavrel::Orvo {

void PlotStyler::Shape(PlotModel& model) {
  model.DefaultFontSize = model.Legend.FontSize = FontSizes::TableHeader;
  for (PlotAxis& axis : model.Axes) {
    axis.MajorGridline = QPen(ColorConstants::BackgroundAccent, 0.3);
    axis.TextColor = axis.TitleColor = axis.AxislineColor = ColorConstants::BackgroundAccent;
  }
  for (std::size_t i = 0; i < model.Series.Count(); ++i) {
    model.Series[i].RenderInLegend = true;
    if (auto* const line = dynamic_cast<LineSeries*>(&model.Series[i])) {
      line->Marker.Size = 7;
      line->StrokeThickness = 2;
    }
  }
}

}  // namespace Kavrel::Orvo
