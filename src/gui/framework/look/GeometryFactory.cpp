#include "gui/framework/look/GeometryFactory.h"

#include <QStringList>
#include <algorithm>

namespace Kavrel::Orvo {

namespace {

// How far the cut reaches into the edges, in view units.
constexpr double SlopeHeight = 72.96;
constexpr double BendX = 32.576954;
constexpr double BendY = 16.661959;
constexpr double ControlX = 40.654465;
constexpr double CutWidth = 54.615692;

class Path {
 public:
  Path& Add(char command, std::initializer_list<double> numbers) {
    QStringList texts;
    for (double const number : numbers) texts << QString::number(number, 'g', 9);
    m_Parts << command + texts.join(' ');
    return *this;
  }
  QString Closed() const { return m_Parts.join(' ') + " Z"; }

 private:
  QStringList m_Parts;
};

}  // namespace

QString GeometryFactory::CreateKavrelBorderGeometry(double width, double height, Corners corners) {
  double const w = width;
  double const h = height;
  Path path;
  if (corners & TopRight) {
    path.Add('M', {w - CutWidth, 0}).Add('C', {w - CutWidth, 0, w - ControlX, 0, w - BendX, BendY});
    path.Add('L', {w, SlopeHeight});
  } else {
    path.Add('M', {w, 0});
  }
  if (corners & BottomRight) {
    path.Add('L', {w, h - SlopeHeight}).Add('L', {w - BendX, h - BendY});
    path.Add('C', {w - BendX, h - BendY, w - ControlX, h, w - CutWidth, h});
  } else {
    path.Add('L', {w, h});
  }
  if (corners & BottomLeft) {
    path.Add('L', {CutWidth, h}).Add('C', {CutWidth, h, ControlX, h, BendX, h - BendY}).Add('L', {0, h - SlopeHeight});
  } else {
    path.Add('L', {0, h});
  }
  if (corners & TopLeft) {
    path.Add('L', {0, SlopeHeight}).Add('L', {BendX, BendY}).Add('C', {BendX, BendY, ControlX, 0, CutWidth, 0});
  } else {
    path.Add('L', {0, 0});
  }
  return path.Closed();
}

QString GeometryFactory::CreateRoundedBorderGeometry(double width, double height, double margin, double topLeft,
                                                     double topRight, double bottomRight, double bottomLeft) {
  double const left = margin;
  double const top = margin;
  double const right = width - margin;
  double const bottom = height - margin;
  Path path;
  path.Add('M', {left, top + std::max(topLeft, 0.0)});
  auto const corner = [&path](double radius, double fromX, double fromY, double toX, double toY) {
    path.Add('L', {fromX, fromY});
    if (radius > 0) path.Add('A', {radius, radius, 0, 0, 1, toX, toY});
  };
  if (topLeft > 0) path.Add('A', {topLeft, topLeft, 0, 0, 1, left + topLeft, top});
  corner(topRight, right - std::max(topRight, 0.0), top, right, top + topRight);
  corner(bottomRight, right, bottom - std::max(bottomRight, 0.0), right - bottomRight, bottom);
  corner(bottomLeft, left + std::max(bottomLeft, 0.0), bottom, left, bottom - bottomLeft);
  return path.Closed();
}

}  // namespace Kavrel::Orvo
