/*
 * Derives the diameter at a point from the known diameter at the first point and the change in
 * mean radius between them.
 */
#include "calculations/straightness/StraightnessCalculations.h"

#include <limits>
#include <stdexcept>

#include "calculations/straightness/StraightnessMeasurementPointMulti.h"

namespace Kavrel::Orvo {

double StraightnessCalculations::GetMeanDiameter(int selectedIndex) const {
  // This rejects any index for an empty row too, so item 0 exists below.
  if (selectedIndex < 0 || selectedIndex >= MeasurementPoints.Count()) {
    throw std::out_of_range("selectedIndex out of bounds!");
  }
  auto const multi = [&](int index) {
    return dynamic_cast<StraightnessMeasurementPointMulti const*>(MeasurementPoints.Item(index).get());
  };
  auto const* const point = multi(selectedIndex);
  auto const* const first = multi(0);
  if (!point || !first) return std::numeric_limits<double>::quiet_NaN();
  // The first point needs no values, as its diameter is given.
  if (point == first) return ReferenceDiameter;
  if (!point->HasValues() || !first->HasValues()) return std::numeric_limits<double>::quiet_NaN();
  // A radius counts twice: reference 100 with mean radii 5.2 and 5.0 gives 100.4.
  return ReferenceDiameter + 2 * (point->MeanRadius() - first->MeanRadius());
}

}  // namespace Kavrel::Orvo
