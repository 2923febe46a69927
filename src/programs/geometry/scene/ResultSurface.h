#pragma once

#include "programs/geometry/model/CartesianEntity.h"
#include "scene/SceneContent.h"

namespace Kavrel::Orvo::GeoBase {

// The grid fills this part of the scene whatever its distances are. The foundation's top is at y = 0.
inline constexpr float GridLength = 7, GridWidth = 3.5f;
// The height between the lowest and the highest point of a result.
inline constexpr float ResultHeight = 1.1f;

// The first row is the far one, the first column the left one. Column and row may be fractions.
QVector3D GridPosition(CartesianEntity const& grid, float column, float row);
// The scene's y for a value.
float SceneHeight(double value, CartesianEntity::Range range);
// Pale at 0, blue below and brown above; the value furthest from 0 has the full colour.
QColor HeightColor(double value, CartesianEntity::Range range);

// One smooth plate for a table, a ribbon for each row otherwise. Empty unless every point has a value.
// `resolutionMultiplier` is the number of quads along a cell of the grid.
SurfaceMesh GenerateMesh(CartesianEntity const& grid, FoundationType foundation, int resolutionMultiplier = 16);

}  // namespace Kavrel::Orvo::GeoBase
