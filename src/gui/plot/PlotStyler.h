#pragma once

#include "gui/plot/model/PlotModel.h"

// The application's look for plots.
namespace Kavrel::Orvo::PlotStyler {

inline constexpr QColor ActiveBrightAccent{57, 57, 57};
inline constexpr QColor ActiveBright{236, 182, 0};
inline constexpr QColor BackgroundAccent{107, 106, 97};

// Restyles the axes and series that the model has now.
void Shape(PlotModel& model);

}  // namespace Kavrel::Orvo::PlotStyler
