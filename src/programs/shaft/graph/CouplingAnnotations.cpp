/*
 * Works out where the badge and the icons of a coupling go, each time for the current plot
 * transform.
 */
#include "programs/shaft/graph/CouplingAnnotations.h"

namespace Kavrel::Orvo::Shaft {

QPointF CouplingPlacement::Position(PlotTransform const& plot, double height, double offset) const {
  using enum AnnotationAlignment;
  double const low = std::min(First.y(), Next.y()), high = std::max(First.y(), Next.y());
  AnnotationAlignment side = Alignment;
  if (side == Auto) {
    // Between needs more room on the screen than the annotation is high. Otherwise the next step
    // chooses a side.
    side = std::abs(plot.YAxis.Transform(high) - plot.YAxis.Transform(low)) > height ? Between : AutoAboveOrBelow;
  }
  // The side with more room wins, and a tie goes below. On an axis from 0 to 10 with ends at 6 and
  // 7, 3 are free above and 6 below: Below.
  if (side == AutoAboveOrBelow) side = plot.YAxis.ActualMaximum - high > low - plot.YAxis.ActualMinimum ? Above : Below;
  return plot.Transform((First + Next) / 2 + QPointF(0, side == Above ? offset : side == Below ? -offset : 0));
}

QPointF CouplingTemplateAnnotation::Position(PlotTransform const& plot) const {
  double const height = Size(plot).height();
  return Placement.Position(plot, height, 0.2 * plot.YAxis.InverseTransform(height));
}

QPointF CouplingIconAnnotation::Position(PlotTransform const& plot) const {
  double const height = Size(plot).height();
  double const range = std::abs(plot.YAxis.ActualMaximum) + std::abs(plot.YAxis.ActualMinimum);
  // Turns screen units into data units: a distance of 46 on a plot 460 high with an axis from -5
  // to 5 gives 1.
  return Placement.Position(plot, height, Distance / plot.Size.height() * range);
}

}  // namespace Kavrel::Orvo::Shaft
