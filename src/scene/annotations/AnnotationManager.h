#pragma once

#include <array>

#include "scene/annotations/Annotation.h"

namespace Kavrel::Orvo::Dimensions {

struct Line {
  QVector3D StartPoint{}, EndPoint{};
  bool IsDashed = false;

  bool operator==(Line const&) const = default;
};

struct Input {
  Line Connector{};  // from the anchor on the dimension line to the field
  QString Key{};
  bool Horizontal = false;
  Axis AlongAxis = Axis::X;
  QVector3D Offset{};
  // For report pictures, which show these texts in place of the field: "S–M" and "300 mm". No value: no label.
  QString Label{}, Value{};

  QVector3D Position() const { return Connector.EndPoint + Offset; }
  bool operator==(Input const&) const = default;
};

struct Lists {
  QList<Line> GuideLines{}, DistanceLines{};
  QList<QVector3D> Dots{};  // the measured points of horizontal dimensions
  QList<Input> Inputs{};

  // Ignores case. Null when there is none.
  Input const* FindInput(QString const& key) const;
  // The ends of all lines and the positions of all fields, for a camera that is to show them.
  QList<QVector3D> Points() const;
  bool operator==(Lists const&) const = default;
};

// Turns declared distances into lines and fields.
struct AnnotationManager {
  static constexpr char const* MODULE = "AnnotationManager";

  bool CanMirror = true;  // all points are moved to the viewer's side: -z, or +z with DoMirror
  bool DoMirror = false;
  bool InReport = false;

  Lists UpdateLineLists(QList<Annotation> const& annotations) const;
};

// The path from one point to another along the axes, one segment per axis on which they differ.
std::array<std::optional<Line>, 3> SquareLines(QVector3D from, QVector3D to, Axis alongAxis);

}  // namespace Kavrel::Orvo::Dimensions
