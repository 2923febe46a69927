#pragma once

#include <QImage>

#include "gui/plot/model/PlotModel.h"

namespace Kavrel::Orvo {

class PlotLayout;

// The one painter of plots, for the screen and for pictures. It needs no window and runs on any thread.
// Without `icons`, icon annotations are left out.
void PaintPlot(QPainter& painter, PlotModel const& model, PlotLayout const& layout, Icons const* icons = nullptr);

// The plot on white. `scale` multiplies the number of pixels along each side and leaves the proportions as they are.
QImage PlotToImage(PlotModel const& model, QSize const& size, Icons const* icons = nullptr, double scale = 1);

}  // namespace Kavrel::Orvo
