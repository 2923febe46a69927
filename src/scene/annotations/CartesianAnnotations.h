#pragma once

#include "scene/annotations/Annotation.h"

namespace Kavrel::Orvo::Dimensions {

// Declares the distances of a grid of measuring points, given as rows of columns: one between each two rows, and one
// between the first two columns. Distances and guide lines that the points had before are dropped.
QList<Annotation> CartesianAnnotations(QList<QList<Annotation>> const& grid, bool showInputField);

}  // namespace Kavrel::Orvo::Dimensions
