#pragma once

#include <QColor>
#include <QDateTime>
#include <concepts>
#include <stdexcept>

#include "foundation/units/UnitAndResolutionHandler.h"
#include "reports/engine/template/TemplateRun.h"

namespace Kavrel::Orvo {

// The unit rule of a measured number. Every such number of a report has one.
struct UnitAttribute {
  constexpr UnitAttribute(Orvo::Quantity quantity, Orvo::Classification classification)
      : Quantity(quantity), Classification(classification) {
    if (quantity == Orvo::Quantity::Unknown || classification == Orvo::Classification::Unknown)
      throw std::invalid_argument("a number of a report needs a quantity and a classification");
  }

  Orvo::Quantity Quantity;
  Orvo::Classification Classification;
};

// In the user's unit and resolution, without the unit's name; templates show units by tags of their own.
inline QString FormatNumericValue(double value, UnitAttribute unit, UnitAndResolutionHandler const& units) {
  return units.ViewString(value, unit.Quantity, unit.Classification);
}

// Converts a value of a view model to what a report shows. Measured numbers need FormatNumericValue.
inline CellValue ToCellValue(QString const& text) { return text; }
inline CellValue ToCellValue(char const* text) { return QString::fromUtf8(text); }
inline CellValue ToCellValue(bool flag) { return flag; }
inline CellValue ToCellValue(std::integral auto number) { return static_cast<double>(number); }
inline CellValue ToCellValue(QDateTime const& time) { return time.toString(QStringLiteral("MM/dd/yyyy")); }
inline CellValue ToCellValue(ReportImage const& picture) { return picture; }
inline CellValue ToCellValue(LatePicture const& picture) { return picture; }
template <class T>
CellValue ToCellValue(std::optional<T> const& value) {
  return value ? ToCellValue(*value) : CellValue();
}
CellValue ToCellValue(std::floating_point auto) = delete;

}  // namespace Kavrel::Orvo
