#include "scene/annotations/CartesianAnnotations.h"

namespace Kavrel::Orvo::Dimensions {

QList<Annotation> CartesianAnnotations(QList<QList<Annotation>> const& grid, bool showInputField) {
  QList<Annotation> points;
  for (qsizetype row = 0; row < grid.size(); ++row) {
    for (qsizetype column = 0; column < grid[row].size(); ++column) {
      Annotation point{grid[row][column].Name, grid[row][column].Position};
      bool const startsRow = column == 0 && row > 0 && !grid[row - 1].isEmpty();
      if (showInputField && (startsRow || (row == 0 && column == 1))) {
        Annotation const& from = grid[startsRow ? row - 1 : 0].first();
        point.Distances << Distance{.Other = from.Position,
                                    .Offset = {0, 0.5f, 0},
                                    .InputKey = Annotation::MkKey(from, point),
                                    .InputOffset = {0, 0.8f, 0},
                                    .InputLineOffset = 0.5f,
                                    .AlongAxis = startsRow ? Axis::X : Axis::Z};
      }
      points << point;
    }
  }
  return points;
}

}  // namespace Kavrel::Orvo::Dimensions
