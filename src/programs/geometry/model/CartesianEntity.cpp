#include "programs/geometry/model/CartesianEntity.h"

#include "foundation/Log.h"
#include "foundation/types/Prefix.h"

namespace Kavrel::Orvo::GeoBase {
namespace {

QString GetLabelForConvention(NamingConvention convention, int column, int row, int columns) {
  if (convention == NamingConvention::Alphabet) return Prefix::IndexToPrefix(column + row * columns);
  return Prefix::IndexToPrefix(convention == NamingConvention::XYNumbers ? row + 123 : row) +
         QString::number(column + 1);
}

}  // namespace

bool CartesianEntity::CreatePoints(int rows, int columns, NamingConvention convention) {
  if (rows <= 0 || columns <= 0) {
    Log::Error(MODULE, u"Unable to create entity with {0}", QString(rows <= 0 ? "0 rows" : "no columns"));
    return false;
  }
  m_Rows = rows;
  m_Columns = columns;
  Plane.Clear();
  m_Points.clear();
  for (int row = 0; row < rows; ++row) {
    for (int column = 0; column < columns; ++column) {
      m_Points.push_back(std::make_shared<CartesianPoint>(
          Plane, GetLabelForConvention(convention, column, row, columns), column, row));
    }
  }
  return true;
}

CartesianEntity::Range CartesianEntity::ValueRange() const {
  Range range;
  for (GridPoint const& point : m_Points) {
    double const value = point->Value();
    if (!std::isfinite(value)) return {};
    range = {std::fmin(range.Min, value), std::fmax(range.Max, value)};
  }
  return range;
}

}  // namespace Kavrel::Orvo::GeoBase
