#pragma once

#include <QLineF>
#include <QMarginsF>

#include "scene/SceneContent.h"
#include "scene/view/Camera.h"

namespace Kavrel::Orvo {

// What the user has done to the camera.
struct Orbit {
  float Yaw = 0, Pitch = 0, Zoom = 1;

  bool operator==(Orbit const&) const = default;
};

// The flat items of a scene, in view units.
struct FlatItems {
  struct Stroke {
    QLineF Line;
    QColor Color;
    double Width;
    bool IsDashed = false;

    bool operator==(Stroke const&) const = default;
  };
  QList<Stroke> Strokes;
  QList<QLineF> Arrows;
  QList<QPointF> Dots;
  QList<std::pair<QPointF, ScenePlate>> Plates;
  QMap<QString, QRectF> Fields;  // inputs and headers, by key

  bool operator==(FlatItems const&) const = default;
};

// How a scene is laid out in one view or picture.
struct ViewLayout {
  QSizeF Size{};
  QMarginsF Insets{};  // covered by other items
  QSizeF FieldSize{140, 68}, HeaderSize{256, 56};
  double Gap = 12;  // between fields, and to the edge

  // The camera that shows the subject and leaves room for the fields.
  Camera Aim(SceneContent const& content, Orbit const& orbit = {}) const;
  FlatItems Flatten(SceneContent const& content, Camera const& camera) const;

 private:
  QRectF Area(SceneContent const& content) const;
  QList<QPointF> WantedCentres(SceneContent const& content, Camera const& camera) const;
};

}  // namespace Kavrel::Orvo
