#include "reports/ReportIcons.h"

#include <QPainter>
#include <numbers>

#include "foundation/Log.h"
#include "foundation/types/ColorConstants.h"
#include "gui/controls/results/ResultIcon.h"

namespace Kavrel::Orvo::ReportIcons {
namespace {

int constexpr ReportIconSize = 144;

struct NamedIcon {
  char const* Key;
  char const* Name;
  bool HasMirror = false;
};

NamedIcon constexpr NamedIcons[] = {
    {"AlignedIcon", "offset_straight"},
    {"OffsetUpIcon", "offset_up"},
    {"OffsetDownIcon", "offset_down"},
    {"AngleUpIcon", "angle_up"},
    {"AngleDownIcon", "angle_down"},
    {"GapAlignedIcon", "gap_straight"},
    {"GapUpIcon", "gap_up"},
    {"GapDownIcon", "gap_down"},
    {"AlignedVerticalIcon", "vertical_angle_straight"},
    {"OffsetUpVerticalIcon", "vertical_offset_left"},
    {"OffsetDownVerticalIcon", "vertical_offset_right"},
    {"AngleUpVerticalIcon", "vertical_angle_left"},
    {"AngleDownVerticalIcon", "vertical_angle_right"},
    {"GapAlignedVerticalIcon", "vertical_gap_straight"},
    {"GapUpVerticalIcon", "vertical_gap_left"},
    {"GapDownVerticalIcon", "vertical_gap_right"},
    {"SpacerAngleAligned", "spacer_angle_straight", true},
    {"SpacerAngleUp", "spacer_angle_up", true},
    {"SpacerAngleDown", "spacer_angle_down", true},
    {"SpacerAngleDownMirrored", "spacer_angle_down_mirrored"},
    {"SpacerGapAligned", "spacer_gap_straight", true},
    {"SpacerGapUp", "spacer_gap_up", true},
    {"SpacerGapDown", "spacer_gap_down", true},
    {"SpacerGapDownMirrored", "spacer_gap_down_mirrored"},
};

// `paint` draws on cells of 24 × 24 units, side by side.
QImage PaintedSymbol(int cells, std::function<void(QPainter&)> const& paint) {
  QImage image(cells * ReportIconSize, ReportIconSize, QImage::Format_ARGB32_Premultiplied);
  image.fill(Qt::transparent);
  QPainter painter(&image);
  painter.setRenderHint(QPainter::Antialiasing);
  painter.scale(ReportIconSize / 24.0, ReportIconSize / 24.0);
  painter.setPen(Qt::NoPen);
  painter.setBrush(ColorConstants::Ink);
  paint(painter);
  painter.end();
  return image;
}

QImage StarsSymbol(int count) {
  QPolygonF star;
  for (int corner = 0; corner < 10; ++corner) {
    double const angle = corner * std::numbers::pi / 5;
    star << QPointF(12, 13) + (corner % 2 == 0 ? 11 : 4.6) * QPointF(std::sin(angle), -std::cos(angle));
  }
  return PaintedSymbol(count, [&](QPainter& painter) {
    for (int i = 0; i < count; ++i) painter.drawPolygon(star.translated(24 * i, 0));
  });
}

void PaintWarningSymbol(QPainter& painter) {
  painter.drawPolygon(QPolygonF({{12, 2}, {23, 22}, {1, 22}}));
  painter.setCompositionMode(QPainter::CompositionMode_Clear);
  painter.drawRect(QRectF(11, 9, 2, 7));
  painter.drawRect(QRectF(11, 17.5, 2, 2));
}

void PaintPadlockSymbol(QPainter& painter) {
  painter.drawRoundedRect(QRectF(4, 10, 16, 12), 2, 2);
  painter.setBrush(Qt::NoBrush);
  painter.setPen(QPen(ColorConstants::Ink, 2.2));
  painter.drawRoundedRect(QRectF(7.5, 3, 9, 14), 4.5, 4.5);
}

}  // namespace

QString ConvertIconNameToPNGFileName(QString const& iconKey, bool mirror) {
  for (NamedIcon const& icon : NamedIcons) {
    if (iconKey == icon.Key) return QString(icon.Name) + (mirror && icon.HasMirror ? "_mirror" : "");
  }
  Log::Error("ShaftReportViewModelBase", u"Unknown iconName in conversion to png filename: {0}", iconKey);
  return {};
}

QString TolerancePictureName(int grade) {
  if (grade == -1) return "warning";
  return grade >= 0 && grade <= 2 ? "tolerance_star" + QString::number(grade + 1) : "white";
}

QImage Draw(QString const& name, bool flipX, bool flipY) {
  if (name == "warning") return PaintedSymbol(1, PaintWarningSymbol);
  if (name == "padlock") return PaintedSymbol(1, PaintPadlockSymbol);
  if (name == "white") return PaintedSymbol(1, [](QPainter&) {});
  for (int grade = 0; grade <= 2; ++grade) {
    if (name == TolerancePictureName(grade)) return StarsSymbol(grade + 1);
  }
  bool const isHeading = name.endsWith("_b");
  QString const plain = isHeading ? name.chopped(2) : name;
  for (NamedIcon const& icon : NamedIcons) {
    bool const isMirror = icon.HasMirror && plain == QString(icon.Name) + "_mirror";
    if (plain != icon.Name && !isMirror) continue;
    return ResultIconImage(icon.Key, ReportIconSize, isHeading ? ColorConstants::BackgroundAccent : ColorConstants::Ink,
                           flipX != isMirror ? -1 : 1, flipY ? -1 : 1);
  }
  return {};
}

}  // namespace Kavrel::Orvo::ReportIcons
