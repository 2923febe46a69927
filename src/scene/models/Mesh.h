#pragma once

#include <QByteArray>
#include <QVector4D>
#include <vector>

#include "scene/Pose.h"

namespace Kavrel::Orvo {

// Meshes have the axes of Qt Quick 3D, whose z points at the viewer.
struct MeshVertex {
  QVector3D Position, Normal;
  // x: the share of the object's paint. y: the grey of the rest. z: how metallic it is. w: how much daylight reaches
  // it. With z = -1 the paint is unlit; with z = -2 the vertex is unlit, Normal is its colour and w its alpha.
  QVector4D Finish;
};

struct Mesh {
  std::vector<MeshVertex> Vertices;
  std::vector<quint32> Indices;

  Bounds Box() const;
};

// A finished mesh; copies share their bytes. The indices after the first SolidIndices are the shadow on the floor.
struct PackedMesh {
  QByteArray Vertices, Indices;
  int SolidIndices = 0;
  Bounds Box;

  static PackedMesh From(Mesh const& mesh, std::size_t solidIndices);
};

struct ArcMesh;
struct SurfaceMesh;
PackedMesh CreateMesh(ArcMesh const& arc);
PackedMesh CreateMesh(SurfaceMesh const& surface);

namespace Models {
// With its shade baked in. The meshes last used are cached.
PackedMesh MeshOf(QString const& name, int count);
}  // namespace Models

}  // namespace Kavrel::Orvo
