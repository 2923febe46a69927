#include "scene/models/Mesh.h"

#include <QtMath>

#include "scene/SceneContent.h"

namespace Kavrel::Orvo {
namespace {

template <class T>
QByteArray BytesOf(std::vector<T> const& values) {
  return {reinterpret_cast<char const*>(values.data()), static_cast<qsizetype>(values.size() * sizeof(T))};
}

// A strip between two radii, which may differ from one end to the other. An invalid colour means the object's paint.
void AddStrip(Mesh& mesh, float from, float to, QVector2D startRadii, QVector2D endRadii, QColor color) {
  QVector3D const rgb = color.isValid() ? QVector3D(color.redF(), color.greenF(), color.blueF()) : QVector3D(1, 0, 0);
  QVector4D const finish = color.isValid() ? QVector4D(0, 0, -2, color.alphaF()) : QVector4D(1, 0, -1, 1);
  int const steps = std::max(1, qCeil(std::abs(to - from) / 3));
  for (int i = 0; i <= steps; ++i) {
    float const t = static_cast<float>(i) / steps, angle = qDegreesToRadians(from + (to - from) * t);
    QVector2D const radii = startRadii + (endRadii - startRadii) * t;
    QVector3D const outwards(0, std::cos(angle), -std::sin(angle));
    quint32 const a = mesh.Vertices.size();
    mesh.Vertices.push_back({outwards * radii.x(), rgb, finish});
    mesh.Vertices.push_back({outwards * radii.y(), rgb, finish});
    if (i < steps) mesh.Indices.insert(mesh.Indices.end(), {a, a + 1, a + 3, a, a + 3, a + 2});
  }
}

}  // namespace

PackedMesh PackedMesh::From(Mesh const& mesh, std::size_t solidIndices) {
  return {BytesOf(mesh.Vertices), BytesOf(mesh.Indices), static_cast<int>(solidIndices), mesh.Box()};
}

PackedMesh CreateMesh(SurfaceMesh const& surface) {
  Mesh mesh{{}, {surface.Indices.begin(), surface.Indices.end()}};
  for (auto const& [position, color] : surface.Vertices)
    mesh.Vertices.push_back(
        {position * QVector3D(1, 1, -1), {color.redF(), color.greenF(), color.blueF()}, {0, 0, -2, 1}});
  return PackedMesh::From(mesh, mesh.Indices.size());
}

PackedMesh CreateMesh(ArcMesh const& arc) {
  QList<QColor> const colors = arc.Colors.isEmpty() ? QList<QColor>{QColor()} : arc.Colors;
  QVector2D const radii(arc.Inner, arc.Outer);
  float const width = arc.Outer - arc.Inner, middle = arc.Inner + width / 2, span = arc.To - arc.From;
  float const head =
      arc.HasArrowHead ? std::copysign(std::min(qRadiansToDegrees(2.4f * width / middle), std::abs(span)), span) : 0;
  float const step = (span - head) / colors.size();

  Mesh mesh;
  for (int i = 0; i < colors.size(); ++i)
    if (colors[i].alpha() > 0) AddStrip(mesh, arc.From + i * step, arc.From + (i + 1) * step, radii, radii, colors[i]);
  if (arc.HasArrowHead)
    AddStrip(mesh, arc.To - head, arc.To, radii + QVector2D(-width, width) * 0.7f, {middle, middle}, colors.last());
  return PackedMesh::From(mesh, mesh.Indices.size());
}

}  // namespace Kavrel::Orvo
