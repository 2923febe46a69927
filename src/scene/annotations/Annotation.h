#pragma once

#include <QList>
#include <QString>
#include <QVector3D>
#include <optional>

namespace Kavrel::Orvo::Dimensions {

enum class RenderEnvironment { Both, Scene, Report };
enum class Axis { X, Y, Z };

// A dimension that ends at an annotated point.
struct Distance {
  std::optional<QVector3D> Other{};  // the other end; without it there is only a field
  QVector3D Offset{};                // from the measured points to the dimension line
  bool Horizontal = false;           // the dimension is in the horizontal plane
  QString InputKey{};                // InputFieldVM::Key of its field
  QVector3D InputOffset{};           // from the anchor on the line to the near edge of the field
  float InputLineOffset = 0;         // the anchor: 0 at the line's start, 1 at its end
  QVector3D InputSideOffset{};       // a last shift of the field
  Axis AlongAxis = Axis::X;
  RenderEnvironment RenderIn = RenderEnvironment::Both;

  bool operator==(Distance const&) const = default;
};

// An annotated point, such as "F1" or "S". All positions are in scene coordinates.
struct Annotation {
  QString Name{};
  QVector3D Position{};
  QList<Distance> Distances{};
  QList<QVector3D> GuideLines{};  // the points to which guide lines lead from here

  // "A-F1-F2"
  static QString MkKey(Annotation const& from, Annotation const& to, QString const& tag = {}) {
    return tag + from.Name + '-' + to.Name;
  }
};

}  // namespace Kavrel::Orvo::Dimensions
