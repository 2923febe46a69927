#pragma once

#include "gui/plot/model/PlotModel.h"

// The application's look for plots.
namespace Kavrel::Orvo::PlotStyler {

// Restyles the axes and series that the model has now.
void Shape(PlotModel& model);

}  // namespace Kavrel::Orvo::PlotStyler
