#pragma once

#include "scene/view/ViewLayout.h"

class QPainter;

namespace Kavrel::Orvo::FlatPainter {

// Lines, dimension lines and plates. `weight` scales line widths and text: 1 on the screen.
void Paint(QPainter& painter, FlatItems const& items, double weight = 1);
// A rectangle outside which Paint draws nothing.
QRectF Extent(FlatItems const& items);
// A field in a report picture.
void PaintLabel(QPainter& painter, QRectF const& rect, Dimensions::Input const& input);

}  // namespace Kavrel::Orvo::FlatPainter
