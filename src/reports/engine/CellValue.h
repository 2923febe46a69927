#pragma once

#include <QString>
#include <functional>
#include <memory>
#include <variant>

#include "reports/engine/ReportImage.h"

namespace Kavrel::Orvo {

struct CellError {
  QString Text;
  static CellError Value() { return {QStringLiteral("#VALUE!")}; }
  bool operator==(CellError const&) const = default;
};

// Produces a picture on a worker thread, so it owns all its data. Null: no picture.
using PictureMaker = std::function<std::optional<ReportImage>()>;

// Receives one picture that may take several frames to prepare. Main thread only.
class ImageResult {
 public:
  void SetImage(PictureMaker maker) { m_Maker = std::move(maker), m_IsSet = true; }
  bool IsSet() const { return m_IsSet; }
  PictureMaker const& Maker() const { return m_Maker; }

 private:
  PictureMaker m_Maker;
  bool m_IsSet = false;
};

// Starts making such a picture, such as a render of the scene. A run only notes it in its cell; the caller of the run
// calls it afterwards and puts the picture into the cell.
using LatePicture = std::function<void(std::shared_ptr<ImageResult> const&)>;

// What a cell, a function or a table column can hold; std::monostate is an empty cell. Numbers, whole ones too, are
// doubles.
using CellValue = std::variant<std::monostate, QString, double, bool, CellError, ReportImage, LatePicture>;

inline bool IsEmpty(CellValue const& value) { return std::holds_alternative<std::monostate>(value); }
inline bool IsPicture(CellValue const& value) {
  return std::holds_alternative<ReportImage>(value) || std::holds_alternative<LatePicture>(value);
}

// The text that a cell shows; pictures and empty cells show none.
QString CellText(CellValue const& value);

}  // namespace Kavrel::Orvo
