#pragma once

#include <QFont>
#include <QRectF>

#include "gui/plot/model/PlotAxis.h"

class QPainter;

namespace Kavrel::Orvo {

class Icons;

// Converts between data and screen for one series or annotation.
struct PlotTransform {
  QSizeF Size;
  QRectF PlotArea;
  AxisScale const& XAxis;
  AxisScale const& YAxis;

  QPointF Transform(QPointF const& data) const { return {XAxis.Transform(data.x()), YAxis.Transform(data.y())}; }
  QPointF InverseTransform(QPointF const& screen) const {
    return {XAxis.InverseTransform(screen.x()), YAxis.InverseTransform(screen.y())};
  }
};

// What a series or an annotation draws on. The painter's state is restored afterwards.
struct PlotCanvas : PlotTransform {
  QPainter& Painter;
  // Null: icons are not drawn.
  Icons const* IconGlyphs = nullptr;
  // Of a series: its own colour, or else the plot's choice.
  QColor ActualColor{};
  // Of a column series: its position among the plot's column series.
  int ColumnIndex = 0, ColumnCount = 1;
  // How much further the series reaches on every side. Above 0 only the edge below a pale series is drawn.
  double Edge = 0;
};

inline QFont PlotFont(double pixelSize, QString const& family = QStringLiteral("Roboto")) {
  QFont font(family);
  font.setPixelSize(std::max(1, qRound(pixelSize)));
  font.setHintingPreference(QFont::PreferNoHinting);  // text keeps its width at every scale
  return font;
}

}  // namespace Kavrel::Orvo
