#include "scene/Pose.h"

#include <algorithm>

namespace Kavrel::Orvo {

Pose Pose::Turned(QVector3D point, QVector3D axis, float degrees) const {
  QQuaternion const turn = QQuaternion::fromAxisAndAngle(axis, degrees);
  return {point + turn.rotatedVector(Position - point), turn * Rotation, Scale};
}

Pose Pose::AlignedWithAxis(QVector3D forward, QVector3D up) const {
  return {Position, QQuaternion::fromDirection(forward, up), Scale};
}

Bounds Bounds::Around(QList<QVector3D> const& points) {
  Bounds box{points.value(0), points.value(0)};
  for (QVector3D const& point : points) {
    for (int axis = 0; axis < 3; ++axis) {
      box.Min[axis] = std::min(box.Min[axis], point[axis]);
      box.Max[axis] = std::max(box.Max[axis], point[axis]);
    }
  }
  return box;
}

QList<QVector3D> Bounds::Corners(Pose const& pose) const {
  QList<QVector3D> corners;
  for (int i = 0; i < 8; ++i)
    corners << pose.Map({(i & 1 ? Max : Min).x(), (i & 2 ? Max : Min).y(), (i & 4 ? Max : Min).z()});
  return corners;
}

}  // namespace Kavrel::Orvo
