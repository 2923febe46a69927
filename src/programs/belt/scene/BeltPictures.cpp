#include "programs/belt/scene/BeltPictures.h"

#include "calculations/geometry/PulvoCalc.h"
#include "foundation/types/ColorConstants.h"
#include "programs/belt/scene/BeltDrive.h"

namespace Kavrel::Orvo::Pulvo::BeltPictures {
namespace {

// The corners of a box that is given for the movable machine on the right.
QList<QVector3D> Mirrored(Bounds const& box, float side) { return box.Corners({.Scale{side, 1, 1}}); }

QList<QVector3D> WholeDrive(BeltDrive const& atRest) {
  QList<QVector3D> points;
  for (bool const isM : {true, false})
    for (SceneObject const& object : atRest.Machine(isM).first(2)) points << object.Box().Corners();
  return points;
}

void AddFootNames(SceneContent& content, BeltDrive const& drive, QVector3D shift) {
  for (int const foot : {1, 2})
    content.Plates << ScenePlate{
        .Position = drive.Foot(foot) + shift, .Text = 'F' + QString::number(foot), .Scale = 0.8f};
}

SceneObject ArrowAround(QString const& name, QVector3D middle, QVector3D direction) {
  return {.Name = name,
          .Model = "MoveArrow",
          .Place{middle - direction / 2, QQuaternion::rotationTo({1, 0, 0}, direction)},
          .Paint = ColorConstants::ActiveBright,
          .HasShadow = false};
}

void AddArrows(SceneContent& content, BeltDrive const& drive, Arrows const& arrows, ResultPlane plane) {
  bool const isAtFirstFoot = arrows.Vertical.Way, isToS = arrows.Horizontal.Way == isAtFirstFoot;
  QVector3D const foot = drive.Foot(isAtFirstFoot ? 1 : 2), outwards(drive.Side, 0, 0), up(0, 1, 0);
  if (plane != ResultPlane::H && arrows.Vertical.IsShown)
    content.Objects << ArrowAround("VerticalArrow", foot + 0.08f * outwards + 0.62f * up, up);
  if (plane == ResultPlane::V) return;
  if (arrows.Horizontal.IsShown)
    content.Objects << ArrowAround("HorizontalArrow", foot + 0.6f * outwards, isToS ? -outwards : outwards);
  if (!arrows.Offset.IsShown) return;
  QVector3D const sheave = drive.Place(true).Map({-0.2f, 0, 0}), beside = plane == ResultPlane::H ? outwards : up;
  content.Objects << ArrowAround("OffsetArrow", sheave + 1.05f * beside, {0, 0, arrows.Offset.Way ? 1.f : -1.f});
}

SceneContent Deflected(BeltDrive const& drive) {
  SceneContent content{.Objects = drive.All()};
  // The shadow is part of the model and would tilt with it.
  content.Find("M")->HasShadow = false;
  return content;
}

}  // namespace

SceneContent Prepare(bool isLeft) {
  BeltDrive const drive(isLeft);
  SceneContent content{.Objects = drive.All() << drive.Plate()};
  Dimensions::Distance const distance{.Other = drive.Foot(2),
                                      .Offset{drive.Side * 1.1f, 0, 0},
                                      .Horizontal = true,
                                      .InputKey = DistanceKey,
                                      .InputOffset{drive.Side * 0.4f, 0, 0},
                                      .InputLineOffset = 0.5f,
                                      .AlongAxis = Dimensions::Axis::Z};
  content.Annotations = Dimensions::AnnotationManager{.CanMirror = false}.UpdateLineLists(
      {{.Name = "F1", .Position = drive.Foot(1), .Distances = {distance}}});
  AddFootNames(content, drive, {drive.Side * 0.45f, 0, 0});
  for (bool const isM : {true, false}) content.Headers[isM ? "M" : "S"] = drive.Place(isM).Map({-2.8f, 0, 0});
  QVector3D const field = content.Annotations.Inputs.first().Position() + QVector3D(drive.Side * 1.2f, 0, 0);
  content.Camera = {.Subject = content.Find("BasePlate")->Box().Corners()
                               << content.Find("S")->Point({}) << field << drive.Place(false).Map({-3.6f, 1.8f, 0}),
                    .Yaw = -32 * drive.Side,
                    .Pitch = 22};
  return content;
}

SceneContent Distance(bool isLeft) {
  SceneContent content = Prepare(isLeft);
  float const side = isLeft ? -1 : 1;
  content.Headers.clear();
  Dimensions::Line& toField = content.Annotations.Inputs.first().Connector;
  toField.EndPoint = toField.StartPoint - QVector3D(0, 0.35f, 0);
  content.Camera = {.Subject = Mirrored({{1, -1, -0.4f}, {5.2f, 1, 4.3f}}, side), .Yaw = -62 * side, .Pitch = 20};
  return content;
}

SceneContent Menu(bool isLeft, bool isM) {
  BeltDrive const drive(isLeft);
  SceneContent content{.Objects = drive.All() << drive.Plate()};
  Pose const sheave{.Position = drive.Place(isM).Position};
  content.Camera = {.Subject = Bounds{{-1.1f, -1.1f, -0.3f}, {1.1f, 1.1f, 0.7f}}.Corners(sheave),
                    .Yaw = (isM ? -38 : 38) * drive.Side,
                    .Pitch = 16};
  return content;
}

SceneContent Measure3D(PulvoCalc const& result, Pose const& deflection, Arrows const& arrows) {
  BeltDrive const drive(result.MovableIsLeftOfStationary, deflection), atRest(result.MovableIsLeftOfStationary);
  SceneContent content = Deflected(drive);
  AddArrows(content, drive, arrows, ResultPlane::Both);
  AddFootNames(content, drive, {0, -0.24f, 0});
  content.Camera = {.Subject = WholeDrive(atRest) + Mirrored({{3, -1.6f, 1.8f}, {4.2f, -1, 3.6f}}, drive.Side),
                    .Yaw = -38 * drive.Side,
                    .Pitch = 24};
  return content;
}

SceneContent Grid(PulvoCalc const& result, ResultPlane plane, Pose const& deflection, Arrows const& arrows) {
  BeltDrive const drive(result.MovableIsLeftOfStationary, deflection);
  bool const isV = plane == ResultPlane::V;
  SceneContent content = Deflected(drive);
  // From the side the stationary machine is behind the movable one, and only its sheave is of interest.
  if (isV) {
    content.Objects = drive.Machine(true) << drive.Machine(false)[1];
    content.Objects.first().HasShadow = false;
    content.Objects.last().Haze = 0.6f;
  }
  AddArrows(content, drive, arrows, plane);
  AddFootNames(content, drive, isV ? QVector3D(0, -0.4f, 0) : QVector3D(drive.Side * 0.4f, 0, 0));
  // From above the arrow lies beside its foot, and the name beyond it.
  if (!isV && arrows.Horizontal.IsShown)
    content.Plates[arrows.Vertical.Way ? 0 : 1].Position += QVector3D(drive.Side * 1.05f, 0, 0);

  Pose const& m = drive.Place(true);
  QVector3D const along = isV ? QVector3D(0, 1.7f, 0) : QVector3D(0, 0, 1.7f);
  content.Lines << (isV ? SceneLine{{0, -1.9f, 0}, {0, 1.9f, 0}}
                        : SceneLine{{-drive.Side * 3.2f, 0, 0}, {drive.Side * 4, 0, 0}});
  if (isV) content.Lines << SceneLine{{0, -1, -0.6f}, {0, -1, 4.6f}, ColorConstants::BackgroundAccent, false, 1};
  if (result.ArePSDValuesValid())
    content.Lines << SceneLine{m.Map(-along), m.Map(along), ColorConstants::ActiveBright, true, 3};

  Bounds const subject = isV ? Bounds{{0, -2.1f, -1.1f}, {0, 2, 4.8f}} : Bounds{{-3.2f, 0, -1.1f}, {4.9f, 0, 4.8f}};
  content.Camera = {.Subject = Mirrored(subject, drive.Side),
                    .Yaw = -90 * drive.Side,
                    .Pitch = isV ? 0.f : 90.f,
                    .IsOrthographic = true,
                    .CanOrbit = false};
  return content;
}

}  // namespace Kavrel::Orvo::Pulvo::BeltPictures
