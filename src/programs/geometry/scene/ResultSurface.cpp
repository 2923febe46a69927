#include "programs/geometry/scene/ResultSurface.h"

#include <algorithm>

namespace Kavrel::Orvo::GeoBase {
namespace {

constexpr float PlateThickness = 0.16f, RibbonWidth = 0.24f;  // the width is in rows
// In mm. A smaller spread is not enlarged to the full height: it is noise, or rounding.
constexpr double SmallestSpread = 0.002;

QColor Shaded(QColor color, float light) {
  return QColor::fromRgbF(color.redF() * light, color.greenF() * light, color.blueF() * light);
}

// A plate along the whole grid, between two rows. `valueAt` takes a column and a row.
void AddPlate(SurfaceMesh& mesh, CartesianEntity const& grid, int resolutionMultiplier, float fromRow, float toRow,
              int rows, std::function<double(float, float)> const& valueAt) {
  auto const range = grid.ValueRange();
  int const columns = resolutionMultiplier * (grid.Columns() - 1);
  auto const vertex = [&](int x, int y) {
    float const column = 1.f * x / resolutionMultiplier, row = std::lerp(fromRow, toRow, 1.f * y / rows);
    double const value = valueAt(column, row);
    return SurfaceMesh::Vertex{GridPosition(grid, column, row) + QVector3D(0, SceneHeight(value, range), 0),
                               HeightColor(value, range)};
  };

  quint32 const first = mesh.Vertices.size(), stride = columns + 1;
  for (int y = 0; y <= rows; ++y) {
    for (int x = 0; x <= columns; ++x) {
      // Slopes are shaded only a little, so that the colour can still be read on the scale.
      QVector3D const along = vertex(std::min(x + 1, columns), y).Position - vertex(std::max(x - 1, 0), y).Position;
      QVector3D const across = vertex(x, std::min(y + 1, rows)).Position - vertex(x, std::max(y - 1, 0)).Position;
      float const light = QVector3D::dotProduct(QVector3D::normal(along, across), {-0.42f, 0.86f, -0.29f});
      auto const [position, color] = vertex(x, y);
      mesh.Vertices.append({position, Shaded(color, 0.74f + 0.26f * std::abs(light))});
      quint32 const v = first + y * stride + x;
      if (x < columns && y < rows) mesh.Indices << v << v + stride << v + 1 << v + 1 << v + stride << v + stride + 1;
    }
  }

  auto const addEdge = [&](int x, int y, int dx, int dy, int steps, float light) {
    for (int i = 0; i <= steps; ++i) {
      auto const [position, color] = vertex(x + i * dx, y + i * dy);
      quint32 const v = mesh.Vertices.size();
      mesh.Vertices.append({position, Shaded(color, light)});
      mesh.Vertices.append({position - QVector3D(0, PlateThickness, 0), Shaded(color, light * 0.88f)});
      if (i < steps) mesh.Indices << v << v + 1 << v + 2 << v + 2 << v + 1 << v + 3;
    }
  };
  for (int const y : {0, rows}) addEdge(0, y, 1, 0, columns, 0.74f);
  for (int const x : {0, columns}) addEdge(x, 0, 0, 1, rows, 0.62f);
}

}  // namespace

QVector3D GridPosition(CartesianEntity const& grid, float column, float row) {
  return {GridLength * (column / (grid.Columns() - 1) - 0.5f), 0, GridWidth * (0.5f - row / (grid.Rows() - 1))};
}

float SceneHeight(double value, CartesianEntity::Range range) {
  return static_cast<float>(ResultHeight * value / std::max(range.Max - range.Min, SmallestSpread));
}

QColor HeightColor(double value, CartesianEntity::Range range) {
  static constexpr std::array<QColor, 5> Stops{QColor(0x2B, 0x62, 0x9C), QColor(0x8A, 0xB8, 0xDA),
                                               QColor(0xE9, 0xEA, 0xE4), QColor(0xEB, 0xB4, 0x78),
                                               QColor(0xB8, 0x5C, 0x22)};
  double const share = value / std::max({-range.Min, range.Max, SmallestSpread});
  float const at = std::isnan(share) ? 2 : 2 + 2 * std::clamp(share, -1.0, 1.0);
  int const stop = std::min(static_cast<int>(at), 3);
  auto const mixed = [&](float (QColor::*channel)() const) {
    return std::lerp((Stops[stop].*channel)(), (Stops[stop + 1].*channel)(), at - stop);
  };
  return QColor::fromRgbF(mixed(&QColor::redF), mixed(&QColor::greenF), mixed(&QColor::blueF));
}

SurfaceMesh GenerateMesh(CartesianEntity const& grid, FoundationType foundation, int resolutionMultiplier) {
  SurfaceMesh mesh;
  if (std::isnan(grid.ValueRange().Min)) return mesh;
  bool const isTable = foundation == FoundationType::FlatTable;
  auto const eased = [isTable](double t) { return isTable ? t * t * (3 - 2 * t) : t; };
  auto const alongRow = [&](float column, int row) {
    int const left = std::min(static_cast<int>(column), grid.Columns() - 2);
    return std::lerp(grid.At(left, row)->Value(), grid.At(left + 1, row)->Value(), eased(column - left));
  };

  if (isTable) {
    AddPlate(mesh, grid, resolutionMultiplier, 0, 1, resolutionMultiplier,
             [&](float column, float row) { return std::lerp(alongRow(column, 0), alongRow(column, 1), eased(row)); });
    return mesh;
  }
  for (int const row : {0, 1}) {
    AddPlate(mesh, grid, resolutionMultiplier, row - RibbonWidth / 2, row + RibbonWidth / 2, 1,
             [&](float column, float) { return alongRow(column, row); });
  }
  return mesh;
}

}  // namespace Kavrel::Orvo::GeoBase
