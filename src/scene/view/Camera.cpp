#include "scene/view/Camera.h"

#include <QPolygonF>
#include <QtMath>
#include <algorithm>

#include "scene/view/QtAxes.h"

namespace Kavrel::Orvo {
namespace {

// `seen` is relative to the target, in the camera's axes. The result is in scene units, with y down.
QPointF OnImagePlane(QVector3D seen, Camera const& camera) {
  float const depth = camera.IsOrthographic() ? 1 : std::max(1 + seen.z() * camera.Closeness, 0.05f);
  return QPointF(seen.x(), -seen.y()) / depth;
}

}  // namespace

QPointF Camera::Project(QVector3D point) const {
  QVector3D const seen = Rotation().conjugated().rotatedVector(point - Target);
  return QRectF({}, ViewSize).center() + OnImagePlane(seen, *this) * Scale;
}

Camera Camera::Fitted(QList<QVector3D> const& points, QRectF const& area) const { return Fitted(points, area, 1000); }

Camera Camera::Fitted(QList<QVector3D> const& points, QRectF const& area, float maxScale) const {
  QQuaternion const rotation = Rotation();
  QList<QVector3D> seen;
  for (QVector3D const& point : points) seen << rotation.conjugated().rotatedVector(point - Target);
  QPointF const areaOffset = area.center() - QRectF({}, ViewSize).center();

  // Moving the camera sideways changes the perspective a little, so this takes a few rounds.
  Camera fitted = *this;
  QVector3D shift;
  for (int round = 0; round < 6; ++round) {
    QPolygonF image;
    for (QVector3D const& point : seen) image << OnImagePlane(point - shift, *this);
    QRectF const box = image.boundingRect();
    double const scale =
        std::min(area.width() / std::max(box.width(), 1e-3), area.height() / std::max(box.height(), 1e-3));
    fitted.Scale = std::clamp<float>(scale, 0.1f, std::max(maxScale, 0.1f));
    QPointF const off = box.center() - areaOffset / fitted.Scale;
    shift += QVector3D(off.x(), -off.y(), 0);
  }
  fitted.Target += rotation.rotatedVector(shift);
  return fitted;
}

Camera Camera::Blend(Camera const& from, Camera const& to, float t) {
  if (t >= 1) return to;
  t = std::max(t, 0.f);
  return {to.ViewSize,
          from.Target + (to.Target - from.Target) * t,
          from.Yaw + std::remainder(to.Yaw - from.Yaw, 360.f) * t,
          std::lerp(from.Pitch, to.Pitch, t),
          std::lerp(from.Scale, to.Scale, t),
          std::lerp(from.Closeness, to.Closeness, t)};
}

float Camera::FieldOfView() const {
  return qRadiansToDegrees(2 * std::atan2(ViewSize.height() / 2 / Scale, Distance()));
}

QVector3D Camera::QtPosition() const { return QtAxes::Position(Target - Rotation().rotatedVector({0, 0, Distance()})); }

QQuaternion Camera::QtRotation() const { return QtAxes::Rotation(Rotation()); }

}  // namespace Kavrel::Orvo
