#pragma once

#include <algorithm>
#include <vector>

namespace Kavrel::Orvo {

// For programs that measure all points against one laser beam. After an interruption, a value at a new point says that
// the laser was not moved. One that replaces another says that it may have been: then the others are marked as earlier
// values, until they are replaced too. The marks are stored: after the next interruption, who replaces another marked
// value only goes on.

template <class Point>
bool HasEarlierValues(std::vector<Point> const& points) {
  return std::ranges::any_of(points, &Point::IsEarlier);
}

// Call it before a point gets a value or loses its own.
template <class Point>
void MarkEarlierValues(std::vector<Point>& points, Point& changed, bool wasInterrupted) {
  if (wasInterrupted && changed.IsMeasured() && !changed.IsEarlier) {
    for (Point& point : points) point.IsEarlier = point.IsMeasured();
  }
  changed.IsEarlier = false;
}

}  // namespace Kavrel::Orvo
