#pragma once

#include "gui/plot/model/PlotAnnotations.h"

namespace Kavrel::Orvo::Shaft {

enum class AnnotationAlignment { Auto, AutoAboveOrBelow, Above, Between, Below };

// Puts an annotation at the middle of a coupling, or above or below it.
struct CouplingPlacement {
  AnnotationAlignment Alignment = AnnotationAlignment::Auto;
  // The two ends of the coupling, in data units.
  QPointF First{}, Next{};

  // On the screen. `height` is the annotation's, in screen units; `offset` is in data units.
  QPointF Position(PlotTransform const& plot, double height, double offset) const;
};

// The number of a coupling, on the colour of its grade.
struct CouplingTemplateAnnotation : BadgeAnnotation {
  CouplingPlacement Placement;

 protected:
  QPointF Position(PlotTransform const& plot) const override;
};

// A status icon of a coupling.
struct CouplingIconAnnotation : IconAnnotation {
  CouplingPlacement Placement;
  // From the coupling down to the icon's middle, in screen units.
  double Distance = 0;

 protected:
  QPointF Position(PlotTransform const& plot) const override;
};

}  // namespace Kavrel::Orvo::Shaft
