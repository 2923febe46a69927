#include "programs/geometry/scene/GeoScenes.h"

#include <QtMath>

#include "foundation/types/ColorConstants.h"
#include "foundation/units/UnitAndResolutionHandler.h"
#include "platform/EnumName.h"
#include "programs/geometry/scene/ResultSurface.h"
#include "scene/annotations/CartesianAnnotations.h"

namespace Kavrel::Orvo::GeoBase {
namespace {

constexpr float SDetectorOffset = 0.9f;  // beyond the first point of the section
constexpr float ArrowOffset = 0.45f;     // between an arrow and its points
constexpr float DetectorMoveTime = 0.8f;

QVector3D PositionOf(CartesianEntity const& grid, GridPoint const& point) {
  return point ? GridPosition(grid, point->XIndex, point->YIndex) : QVector3D();
}

// Turns a model's x axis into a horizontal direction.
QQuaternion Facing(QVector3D direction) {
  return QQuaternion::fromAxisAndAngle(0, 1, 0, qRadiansToDegrees(std::atan2(-direction.z(), direction.x())));
}

void AddMarker(SceneContent& content, QVector3D position, QVector3D toLabel, ScenePlate label, QString const& name,
               bool isMarked) {
  content.Objects << SceneObject{.Name = name,
                                 .Model = "GeoMarker",
                                 .Place{position},
                                 .Paint = isMarked ? ColorConstants::ActiveBright : ColorConstants::Ink};
  label.Position = position + toLabel;
  label.Scale = 0.85f;
  if (isMarked) label.Background = ColorConstants::ActiveBright, label.TextColor = ColorConstants::Ink;
  content.Plates << label;
}

SceneContent Foundation(GeoBaseDataModel const& model, QString const& activeLabel) {
  SceneContent content;
  content.Objects << SceneObject{.Name = "Foundation", .Model = "Geo" + EnumName(model.FoundationType())};
  auto const add = [&](GeoMeasurementPoint const& point) {
    QString const label = point.Label();
    AddMarker(content, PositionOf(model.Entity, point.Point), {0, -0.1f, -0.62f}, {.Text = label},
              point.Point ? label : "Centre", label == activeLabel);
  };
  for (GridPoint const& point : model.Entity.Points()) add({point});
  if (model.IsTwist()) add({nullptr});
  if (model.IsTwist() && model.FoundationType() != FoundationType::FlatTable)
    content.Objects << SceneObject{.Name = "CentreStand", .Model = "GeoCentreStand"};
  content.Camera.Subject = content.Objects[0].Box().Corners();
  return content;
}

void AddArrow(SceneContent& content, QString const& name, QVector3D from, QVector3D to, QColor color) {
  QVector3D const direction = (to - from).normalized();
  QVector3D const start = from + direction * ArrowOffset, tip = to - direction * ArrowOffset;
  float const shaft = (tip - start).length() - 0.4f;
  content.Objects << SceneObject{.Name = name,
                                 .Model = "GeoArrowLine",
                                 .Place{start, Facing(direction), {shaft, 1, 1}},
                                 .Paint = color}
                  << SceneObject{.Name = name + "Head",
                                 .Model = "GeoArrowHead",
                                 .Place{tip, Facing(direction)},
                                 .Paint = color};
}

}  // namespace

SceneContent PrepareScene(GeoBaseDataModel const& model, QString const& focusedFieldKey) {
  SceneContent content = Foundation(model, {});
  QList<QList<Dimensions::Annotation>> columns(model.Entity.Columns());
  for (GridPoint const& point : model.Entity.Points())
    columns[point->XIndex] << Dimensions::Annotation{point->Label, PositionOf(model.Entity, point)};
  auto annotations = Dimensions::CartesianAnnotations(columns, model.ShowInputFields());
  for (Dimensions::Annotation& annotation : annotations) {
    for (Dimensions::Distance& distance : annotation.Distances) {
      // The distance between the rows is drawn beside the foundation, the others behind it.
      bool const isAcross = distance.AlongAxis == Dimensions::Axis::Z;
      distance.Offset = isAcross ? QVector3D(-1.9f, 0, 0) : QVector3D(0, 0, 1.3f);
      distance.InputOffset = isAcross ? QVector3D(-0.3f, 0, 0) : QVector3D(0, 0.3f, 0);
    }
  }
  content.Annotations = Dimensions::AnnotationManager{.CanMirror = false}.UpdateLineLists(annotations);
  content.Camera.Pitch = 36;

  Dimensions::Input const* const focused = content.Annotations.FindInput(focusedFieldKey);
  if (!focused) {
    content.Camera.Subject << content.Annotations.Points();
    // Room for the field beside the foundation; the same at the right keeps the foundation in the middle.
    if (model.ShowInputFields()) content.Camera.Subject << QVector3D(-7.4f, 0, 0) << QVector3D(7.4f, 0, 0);
    return content;
  }
  float const x = focused->Position().x(), reach = std::max(2.8f, GridLength / (model.Entity.Columns() - 1) * 0.7f);
  content.Camera.Subject =
      Bounds{{x - reach, -1, -GridWidth / 2 - 1}, {x + reach, 0.3f, GridWidth / 2 + 1.3f}}.Corners();
  content.Annotations.Inputs.removeIf(
      [&](auto const& input) { return std::abs(input.Position().x() - x) > reach - 0.7f; });
  return content;
}

SceneContent MeasureScene(GeoBaseDataModel const& model, int activeSection, int activePoint) {
  bool const isActive = activeSection >= 0;
  GeoSection const& section = isActive ? model.Sections()[activeSection] : model.Sections().back();
  GeoMeasurementPoint const& target = isActive ? section.Points[activePoint] : section.Points.back();
  SceneContent content = Foundation(model, isActive ? target.Label() : QString());
  content.Camera.Subject << QVector3D(-4.5f, 1.5f, 2.2f) << QVector3D(4.5f, 1.5f, 2.2f);
  content.Camera.Yaw = -14;
  content.Camera.Pitch = 30;
  if (model.IsLocked()) return content;

  auto const position = [&](GeoMeasurementPoint const& point) { return PositionOf(model.Entity, point.Point); };
  QVector3D const first = position(section.Points.front());
  QVector3D const back = (first - position(section.Points.back())).normalized();
  SceneObject const m{.Name = "DetectorM",
                      .Model = "GeoDetectorM",
                      .Place{position(target), Facing(model.IsTwist() ? back : QVector3D(0, 0, -1))},
                      .MoveTime = DetectorMoveTime};
  content.Objects << m;
  if (!model.IsTwist()) return content;

  SceneObject const s{.Name = "DetectorS",
                      .Model = "GeoDetectorS",
                      .Place{first + back * SDetectorOffset, Facing(-back)},
                      .MoveTime = DetectorMoveTime};
  SceneObject beam = Beam("Beam", s.Point("Laser"), m.Point("Laser"));
  beam.Place.Rotation = s.Place.Rotation;
  beam.MoveTime = DetectorMoveTime;
  content.Objects << s << beam;
  for (int i = 0; i <= activeSection; ++i) {
    auto const& points = model.Sections()[i].Points;
    AddArrow(content, "Arrow" + QString::number(i), position(points.front()), position(points.back()),
             i == activeSection ? ColorConstants::ActiveBright : ColorConstants::BackgroundAccent);
  }
  return content;
}

SceneContent ResultScene(GeoBaseDataModel const& model, UnitAndResolutionHandler const& units) {
  CartesianEntity const& grid = model.Entity;
  auto const range = grid.ValueRange();
  bool const hasSurface = !std::isnan(range.Min);
  SceneContent content;
  if (hasSurface)
    content.Objects << SceneObject{.Name = "Surface", .Surface = GenerateMesh(grid, model.FoundationType())};

  int const last = grid.Columns() - 1;
  std::array const corners{grid.At(0, 0), grid.At(last, 0), grid.At(last, 1), grid.At(0, 1)};
  for (int i = 0; i < 4; ++i) {
    content.Lines << SceneLine{PositionOf(grid, corners[i]), PositionOf(grid, corners[(i + 1) % 4]),
                               ColorConstants::BackgroundAccent, true, 1};
  }
  auto const value = [](GridPoint const& point) { return point->Value(); };
  auto const [lowest, highest] = std::ranges::minmax(grid.Points(), {}, value);
  for (GridPoint const& point : grid.Points()) {
    bool const isReference = hasSurface && grid.Plane.IsReference(point);
    QVector3D const onPlane = PositionOf(grid, point);
    QVector3D const position = onPlane + QVector3D(0, hasSurface ? SceneHeight(point->Value(), range) : 0, 0);
    ScenePlate label{.Text = point->Label};
    bool const isExtreme =
        (point == lowest || point == highest) && std::abs(point->Value()) > 0.01 * (range.Max - range.Min);
    if (isExtreme)
      label.Text += "  " + units.ViewString(point->Value(), Quantity::Length, Classification::Small).replace('-', u'−');
    float const toLabel = (point->YIndex == 0 ? 1 : -1) * (isExtreme && last > 4 ? 1.7f : 0.9f);
    AddMarker(content, position, {0, 0, toLabel}, label, point->Label, isReference);
    content.Lines << SceneLine{onPlane, position, ColorConstants::Ink, false, 1};
    content.Camera.Subject << content.Plates.last().Position + QVector3D(0, 0, toLabel * 0.3f);
  }
  float const bottom = hasSurface ? SceneHeight(range.Min, range) : 0;
  content.Camera.Subject << Bounds{{-4.2f, bottom, -2.2f}, {4.2f, bottom + ResultHeight, 2.2f}}.Corners();
  content.Camera.Yaw = -20;
  content.Camera.Pitch = 30;
  return content;
}

}  // namespace Kavrel::Orvo::GeoBase
