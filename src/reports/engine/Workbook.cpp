#include "reports/engine/Workbook.h"

#include <QPageSize>
#include <QRegularExpression>
#include <algorithm>
#include <iterator>

#include "reports/engine/xlsx/StylesWriter.h"

namespace Kavrel::Orvo {
namespace {

constexpr char const* LineStyleNames[] = {
    "none",         "hair",          "dotted",       "dashDotDot", "dashDot", "dashed", "thin", "mediumDashDotDot",
    "slantDashDot", "mediumDashDot", "mediumDashed", "medium",     "thick",   "double"};

}  // namespace

char const* LineStyleName(LineStyle style) { return LineStyleNames[static_cast<int>(style)]; }

LineStyle LineStyleByName(QStringView name) {
  auto const found =
      std::ranges::find_if(LineStyleNames, [&](char const* known) { return name == QLatin1StringView(known); });
  return found == std::end(LineStyleNames) ? LineStyle::None : static_cast<LineStyle>(found - LineStyleNames);
}

QSizeF PageSetup::Size() const {
  auto const id = QPageSize::id(Paper);
  auto const size = QPageSize(id == QPageSize::Custom ? QPageSize::A4 : id).size(QPageSize::Millimeter) * 72 / 25.4;
  return IsLandscape ? size.transposed() : size;
}

int Workbook::FormatIndex(CellFormat const& format) {
  auto const index = std::ranges::find(Formats, format) - Formats.begin();
  if (index == std::ssize(Formats)) Formats.push_back(format);
  return static_cast<int>(index);
}

// Measured values are texts with the decimals of their resolution.
std::optional<NumberText> NumberIn(CellValue const& value, CellFormat const& format) {
  auto const* const text = std::get_if<QString>(&value);
  if (!text || format.IsText) return {};
  static QRegularExpression const number(
      QStringLiteral("^\\+?(-?(?:0|[1-9]\\d{0,9})(?:\\.(\\d{1,%1}))?)$").arg(MaxDecimals));
  auto const match = number.match(*text);
  if (!match.hasMatch()) return {};
  return NumberText{match.captured(1), static_cast<int>(match.capturedLength(2))};
}

QString CellName(int row, int column) {
  QString letters;
  for (int rest = column + 1; rest > 0; rest = (rest - 1) / 26) letters.prepend(QChar('A' + (rest - 1) % 26));
  return letters + QString::number(row + 1);
}

}  // namespace Kavrel::Orvo
