#pragma once

#include <QMatrix4x4>
#include <QVector2D>

#include "scene/models/Mesh.h"

// The solids that machines are made of. Both are an outline swept along x, with rounded corners.
namespace Kavrel::Orvo::Solids {

// `profile` has the points (x, radius), with x rising.
void Turn(Mesh& mesh, QList<QVector2D> profile, float round, QVector4D finish, QMatrix4x4 const& place);
// `corners` has the points (z, y) of a convex outline, clockwise.
void Extrude(Mesh& mesh, QList<QVector2D> const& corners, float from, float to, float round, float edge,
             QVector4D finish, QMatrix4x4 const& place);

}  // namespace Kavrel::Orvo::Solids
