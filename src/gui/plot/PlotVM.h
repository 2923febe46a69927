#pragma once

#include "gui/framework/ViewModelBase.h"
#include "gui/plot/model/PlotModel.h"

namespace Kavrel::Orvo {

// The plot that a PlotView shows.
class PlotVM : public VM {
  Q_OBJECT
  FOR_VIEWS

 public:
  explicit PlotVM(PlotModel model = {}) : Model(std::move(model)) {}

  // Call InvalidatePlot after changing it.
  PlotModel Model;
  void InvalidatePlot() { Q_EMIT invalidated(); }
  void Show(PlotModel model) {
    Model = std::move(model);
    InvalidatePlot();
  }

  Q_SIGNAL void invalidated();
  // After each layout in a view, with the plot area in the view's coordinates.
  Event<QRectF const&> Updated;
};

}  // namespace Kavrel::Orvo
