#pragma once

#include <QColor>
#include <QMap>
#include <optional>

#include "foundation/types/ColorConstants.h"
#include "scene/Pose.h"
#include "scene/annotations/AnnotationManager.h"

// What a scene shows, as plain values. A controller derives a SceneContent from its program's state and passes it to
// Scene::Show for the screen, or to ImageGenerator for a report.
namespace Kavrel::Orvo {

namespace SceneColors {
inline constexpr QColor Stationary{0xB3, 0xBC, 0xC0};
inline constexpr QColor Movable{0x52, 0x7E, 0x9E};
inline constexpr QColor Plate{0xCF, 0xCF, 0xC8};
}  // namespace SceneColors

// A flat, unlit part of a ring around the object's x axis. The angle a is at (0, cos a, sin a).
struct ArcMesh {
  float Inner = 0.5f, Outer = 1;
  float From = 0, To = 360;
  // Equal steps from From to To; a transparent one is left out. Empty: the whole arc has the object's paint.
  QList<QColor> Colors{};
  bool HasArrowHead = false;  // at To, which may be less than From

  bool operator==(ArcMesh const&) const = default;
};

// Unlit triangles with a colour at each corner, seen from both sides.
struct SurfaceMesh {
  struct Vertex {
    QVector3D Position;
    QColor Color;

    bool operator==(Vertex const&) const = default;
  };
  QList<Vertex> Vertices{};
  QList<quint32> Indices{};

  bool operator==(SurfaceMesh const&) const = default;
};

struct SceneObject {
  // Unique in its scene. An object that keeps its name from one Show to the next fades and moves to its new state.
  QString Name{};
  // One of Models::Names(), with its number of foot pairs or bolts (-1: the usual one). Empty for other meshes.
  QString Model{};
  int Count = -1;
  Pose Place{};
  QColor Paint = SceneColors::Movable;  // of the painted parts; steel stays steel
  float Haze = 0;                       // 0 to 1: the whole object pales towards white, but stays solid
  float Alpha = 1;                      // below 1 it is seen through; 0 is not drawn
  bool IsMirrored = false;              // the model's own z is negated
  bool HasShadow = true;                // on the floor, for models that reach it
  std::optional<ArcMesh> Arc{};
  std::optional<SurfaceMesh> Surface{};
  float FadeTime = 0;  // seconds until Paint, Haze and Alpha are reached, linearly
  float MoveTime = 0;  // seconds until Place is reached, easing out

  // In scene coordinates. The point is one of the model's; a missing one is the model's origin.
  QVector3D Point(QString const& name) const;
  Bounds Box() const;

  bool operator==(SceneObject const&) const = default;
};

// A flat line in front of the models.
struct SceneLine {
  QVector3D From{}, To{};
  QColor Color = ColorConstants::Ink;
  bool IsDashed = false;
  float Width = 2;  // view units

  bool operator==(SceneLine const&) const = default;
};

// A flat label, centred on a point and in front of the lines: a text, an icon, or an icon and a text.
struct ScenePlate {
  QVector3D Position{};
  QString Text{};
  QString Icon{};  // a key of assets/icons.txt
  QColor Background{107, 106, 97};
  QColor TextColor{241, 242, 233};
  float Scale = 1;  // 1 is 36 view units high
  bool IsRound = false;

  bool operator==(ScenePlate const&) const = default;
};

// The camera is defined by its direction and by the points that it must show, so the same settings work in a view of
// any size.
struct CameraSettings {
  // These points fill the view, such as Bounds::Corners(). Empty: all objects, plates and dimensions.
  QList<QVector3D> Subject{};
  // Euler angles. Yaw 0 looks along +z (x to the right), 180 is the mirrored view; a positive yaw looks from the left
  // towards +x. Pitch 90 looks straight down.
  float Yaw = 0, Pitch = 12;
  bool IsOrthographic = false;
  bool CanOrbit = true;  // a drag turns the camera, a pinch or the wheel zooms; other settings undo both

  bool operator==(CameraSettings const&) const = default;
};

struct SceneContent {
  QList<SceneObject> Objects{};
  QList<SceneLine> Lines{};
  QList<ScenePlate> Plates{};
  Dimensions::Lists Annotations{};
  // What a SceneAnchor can follow, besides the objects.
  QMap<QString, QVector3D> Points{};
  // Keys of SceneFields that are placed in a row along the top of the view, each above its point.
  QMap<QString, QVector3D> Headers{};
  CameraSettings Camera{};
  // For a look at it while developing: a report's picture of the scene is also written to this .png or .jpg file.
  QString SaveAs{};

  // Null when there is none.
  SceneObject const* Find(QString const& name) const;
  SceneObject* Find(QString const& name);

  bool operator==(SceneContent const&) const = default;
};

// The base plate under machines that take up this box.
SceneObject BasePlate(Bounds const& machines);
// A laser beam.
SceneObject Beam(QString const& name, QVector3D from, QVector3D to);

}  // namespace Kavrel::Orvo
