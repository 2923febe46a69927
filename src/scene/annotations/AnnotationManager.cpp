#include "scene/annotations/AnnotationManager.h"

#include <algorithm>
#include <cmath>

#include "foundation/Log.h"

namespace Kavrel::Orvo::Dimensions {
namespace {

bool Approximately(float a, float b) {
  // The floor of 1e-5 covers the rounding of positions near 0 that were turned about another point.
  return std::abs(a - b) < std::max(1e-6f * std::max(std::abs(a), std::abs(b)), 1e-5f);
}

void AddSegments(QList<Line>& lines, std::array<std::optional<Line>, 3> const& path) {
  for (auto const& segment : path)
    if (segment) lines << *segment;
}

}  // namespace

std::array<std::optional<Line>, 3> SquareLines(QVector3D from, QVector3D to, Axis alongAxis) {
  std::array<std::optional<Line>, 3> path;
  for (int const axis : alongAxis == Axis::Y ? std::array{1, 0, 2} : std::array{0, 1, 2}) {
    QVector3D next = from;
    next[axis] = to[axis];
    if (!Approximately(from[axis], to[axis])) path[axis] = Line{from, next};
    from = next;
  }
  return path;
}

Input const* Lists::FindInput(QString const& key) const {
  auto const found = std::ranges::find_if(
      Inputs, [&](Input const& input) { return input.Key.compare(key, Qt::CaseInsensitive) == 0; });
  return found == Inputs.end() ? nullptr : &*found;
}

QList<QVector3D> Lists::Points() const {
  QList<QVector3D> points;
  for (Line const& line : GuideLines + DistanceLines) points << line.StartPoint << line.EndPoint;
  for (Input const& input : Inputs) points << input.Position();
  return points;
}

Lists AnnotationManager::UpdateLineLists(QList<Annotation> const& annotations) const {
  auto const onViewersSide = [this](QVector3D point) {
    if (CanMirror) point.setZ(DoMirror ? std::abs(point.z()) : -std::abs(point.z()));
    return point;
  };
  QVector3D const flip(1, 1, CanMirror && DoMirror ? -1 : 1);
  RenderEnvironment const hidden = InReport ? RenderEnvironment::Scene : RenderEnvironment::Report;

  Lists lists;
  for (Annotation const& annotation : annotations) {
    QVector3D const from = onViewersSide(annotation.Position);
    for (QVector3D const& to : annotation.GuideLines) {
      auto path = SquareLines(from, onViewersSide(to), Axis::X);
      for (auto& segment : path)
        if (segment) segment->IsDashed = true;
      AddSegments(lists.GuideLines, path);
    }

    QList<Distance> seen;
    for (Distance const& distance : annotation.Distances) {
      if (distance.RenderIn == hidden || seen.contains(distance)) continue;
      seen << distance;
      if (lists.FindInput(distance.InputKey)) {
        Log::Error(MODULE, u"already got input for {0}", distance.InputKey);
        continue;
      }
      QVector3D const toField = distance.InputOffset * flip;
      auto path =
          SquareLines(from, distance.Other ? onViewersSide(*distance.Other) : from + toField, distance.AlongAxis);
      std::optional<Line> const measured = std::exchange(path[static_cast<int>(distance.AlongAxis)], std::nullopt);
      if (distance.Other && !measured) continue;
      AddSegments(lists.GuideLines, path);

      Line connector = measured.value_or(Line{from, from});
      if (distance.Other) {
        QVector3D const offset = distance.Offset * flip;
        Line const line{measured->StartPoint + offset, measured->EndPoint + offset};
        lists.DistanceLines << line;
        for (QVector3D const& point : {from, onViewersSide(*distance.Other)})
          if (distance.Horizontal && !lists.Dots.contains(point)) lists.Dots << point;
        lists.GuideLines << Line{measured->StartPoint, line.StartPoint} << Line{measured->EndPoint, line.EndPoint};
        QVector3D const anchor =
            line.StartPoint + (line.EndPoint - line.StartPoint) * std::clamp(distance.InputLineOffset, 0.f, 1.f);
        connector = {anchor, anchor + toField};
      }
      lists.Inputs << Input{connector, distance.InputKey, distance.Horizontal, distance.AlongAxis,
                            distance.InputSideOffset};
    }
  }
  return lists;
}

}  // namespace Kavrel::Orvo::Dimensions
