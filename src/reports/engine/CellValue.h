#pragma once

#include <QString>
#include <functional>
#include <variant>

#include "reports/engine/ReportImage.h"

namespace Kavrel::Orvo {

struct CellError {
  QString Text;
  static CellError Value() { return {QStringLiteral("#VALUE!")}; }
  bool operator==(CellError const&) const = default;
};

// A picture that takes time, such as a render of the scene. The run only notes it; MakePictures asks for it.
using LatePicture = std::function<std::optional<ReportImage>()>;

// What a cell, a function or a table column can hold. Nothing: an empty cell. Numbers, whole ones too, are doubles.
using CellValue = std::variant<std::monostate, QString, double, bool, CellError, ReportImage, LatePicture>;

inline bool IsEmpty(CellValue const& value) { return std::holds_alternative<std::monostate>(value); }
inline bool IsPicture(CellValue const& value) {
  return std::holds_alternative<ReportImage>(value) || std::holds_alternative<LatePicture>(value);
}

// The text that a cell shows; pictures and empty cells show none.
QString CellText(CellValue const& value);

}  // namespace Kavrel::Orvo
