#pragma once

#include "calculations/geometry/ReferencePlane.h"
#include "persistence/document/GeoBasePart.h"

namespace Kavrel::Orvo::GeoBase {

// One point of the grid. Lengths are in mm, or in grid steps while no distance is entered.
struct CartesianPoint : IReferencePlanePoint {
  CartesianPoint(ReferencePlane const& plane, QString label, int column, int row)
      : RefPlane(plane), Label(std::move(label)), XIndex(column), YIndex(row) {}

  double X() const override { return XDistance; }
  double Y() const override { return YDistance; }
  double Z() const override { return Height; }
  double Value() const override { return RefPlane.GetValue(*this); }

  ReferencePlane const& RefPlane;
  QString const Label;
  int const XIndex, YIndex;
  // Y is NaN until a result is calculated. No reference can be found before that, so the stored one is kept.
  double XDistance = 0, YDistance = NAN;
  double Height = 0;
};
using GridPoint = std::shared_ptr<CartesianPoint>;

// The grid of points on a foundation, and the plane that their heights are shown against.
class CartesianEntity {
 public:
  static constexpr char const* MODULE = "GeoBaseDataModel";

  CartesianEntity() = default;
  CartesianEntity(CartesianEntity const&) = delete;

  // Replaces all points and clears the plane. Refuses an empty grid.
  bool CreatePoints(int rows, int columns, NamingConvention convention);

  int Rows() const { return m_Rows; }
  int Columns() const { return m_Columns; }
  // Row by row.
  std::vector<GridPoint> const& Points() const { return m_Points; }
  std::vector<FlatnessPoint> PlanePoints() const { return {m_Points.begin(), m_Points.end()}; }
  GridPoint const& At(int column, int row) const { return m_Points.at(row * m_Columns + column); }

  // The lowest and the highest value; NaN unless every point has one.
  struct Range {
    double Min = NAN, Max = NAN;
  };
  Range ValueRange() const;

  ReferencePlane Plane;

 private:
  int m_Rows = 0, m_Columns = 0;
  std::vector<GridPoint> m_Points;
};

}  // namespace Kavrel::Orvo::GeoBase
