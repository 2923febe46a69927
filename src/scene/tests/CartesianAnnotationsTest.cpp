#include "scene/annotations/CartesianAnnotations.h"

#include <gtest/gtest.h>

#include "scene/annotations/AnnotationManager.h"

namespace Kavrel::Orvo::Dimensions {
namespace {

std::string GridFields(int rows, int columns, bool showInputField = true) {
  QList<QList<Annotation>> grid(rows);
  for (int row = 0; row < rows; ++row) {
    for (int column = 0; column < columns; ++column)
      grid[row] << Annotation{QChar('A' + row) + QString::number(column + 1), QVector3D(row, 0, column)};
  }
  QStringList keys;
  for (Input const& input :
       AnnotationManager{.CanMirror = false}.UpdateLineLists(CartesianAnnotations(grid, showInputField)).Inputs)
    keys << input.Key;
  return keys.join(' ').toStdString();
}

TEST(CartesianAnnotations, MeasureBetweenAllRowsAndTheFirstTwoColumns) {
  EXPECT_EQ(GridFields(3, 3), "A1-A2 A1-B1 B1-C1");
  EXPECT_EQ(GridFields(1, 3), "A1-A2");
  EXPECT_EQ(GridFields(2, 1), "A1-B1");
  EXPECT_EQ(GridFields(3, 3, false), "");
}

}  // namespace
}  // namespace Kavrel::Orvo::Dimensions
