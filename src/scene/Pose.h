#pragma once

#include <QList>
#include <QQuaternion>
#include <QVector3D>

// Scene axes are left-handed: x runs along the shafts from left to right, y is up, z points away from the plain viewer.
// Angles are degrees. A machine is about four units long.
namespace Kavrel::Orvo {

struct Pose {
  QVector3D Position{};
  QQuaternion Rotation{};
  QVector3D Scale{1, 1, 1};

  // From the object's own coordinates to the scene's.
  QVector3D Map(QVector3D local) const { return Position + Rotation.rotatedVector(Scale * local); }
  // The pose of something that is mounted on this object at `local`.
  Pose operator*(Pose const& local) const {
    return {Map(local.Position), Rotation * local.Rotation, Scale * local.Scale};
  }
  Pose Moved(QVector3D by) const { return {Position + by, Rotation, Scale}; }
  // About a point and an axis of the scene. A positive angle about (0, 0, 1) lifts the +x side.
  Pose Turned(QVector3D point, QVector3D axis, float degrees) const;
  // Turned so that its own z axis points along `forward`.
  Pose AlignedWithAxis(QVector3D forward, QVector3D up = {0, 1, 0}) const;

  bool operator==(Pose const&) const = default;
};

// A box along the axes.
struct Bounds {
  QVector3D Min{}, Max{};

  // All zero for no points.
  static Bounds Around(QList<QVector3D> const& points);
  QVector3D Center() const { return (Min + Max) / 2; }
  QVector3D Size() const { return Max - Min; }
  QList<QVector3D> Corners(Pose const& pose = {}) const;
  Bounds Mapped(Pose const& pose) const { return Around(Corners(pose)); }
  Bounds United(Bounds const& other) const { return Around({Min, Max, other.Min, other.Max}); }

  bool operator==(Bounds const&) const = default;
};

}  // namespace Kavrel::Orvo
