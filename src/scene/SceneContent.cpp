#include "scene/SceneContent.h"

#include <algorithm>
#include <cmath>

#include "foundation/types/ColorConstants.h"
#include "scene/models/Models.h"

namespace Kavrel::Orvo {
namespace {

Pose ModelPose(SceneObject const& object) { return object.Place * Pose{.Scale{1, 1, object.IsMirrored ? -1.f : 1.f}}; }

}  // namespace

QVector3D SceneObject::Point(QString const& name) const {
  return ModelPose(*this).Map(Models::Get(Model, Count).Points.value(name));
}

Bounds SceneObject::Box() const {
  if (Arc) return Bounds{{0, -Arc->Outer, -Arc->Outer}, {0, Arc->Outer, Arc->Outer}}.Mapped(Place);
  if (Surface) {
    QList<QVector3D> points;
    for (SurfaceMesh::Vertex const& vertex : Surface->Vertices) points << Place.Map(vertex.Position);
    return Bounds::Around(points);
  }
  return Models::Get(Model, Count).Box.Mapped(ModelPose(*this));
}

SceneObject const* SceneContent::Find(QString const& name) const {
  auto const found = std::ranges::find(Objects, name, &SceneObject::Name);
  return found == Objects.end() ? nullptr : &*found;
}

SceneObject* SceneContent::Find(QString const& name) {
  auto const found = std::ranges::find(Objects, name, &SceneObject::Name);
  return found == Objects.end() ? nullptr : &*found;
}

SceneObject BasePlate(Bounds const& machines) {
  float const length = machines.Size().x() + 0.9f;
  float const halfWidth = std::max(-machines.Min.z(), machines.Max.z()) + 0.15f;
  SceneObject plate{.Name = "BasePlate", .Model = "BasePlate", .Count = qRound(length), .Paint = SceneColors::Plate};
  QVector3D const size = Models::Get(plate.Model, plate.Count).Box.Size();
  plate.Place = {{machines.Center().x(), 0, 0}, {}, {length / size.x(), 1, std::max(1.f, 2 * halfWidth / size.z())}};
  return plate;
}

SceneObject Beam(QString const& name, QVector3D from, QVector3D to) {
  return {.Name = name,
          .Model = "Beam",
          .Place{from, QQuaternion::rotationTo({1, 0, 0}, to - from), {(to - from).length(), 1, 1}},
          .Paint = ColorConstants::WarningBright};
}

}  // namespace Kavrel::Orvo
