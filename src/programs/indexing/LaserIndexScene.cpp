#include "programs/indexing/LaserIndexScene.h"

#include <algorithm>

#include "foundation/types/ColorConstants.h"
#include "programs/indexing/laser/LaserAxis.h"
#include "scene/models/Models.h"

namespace Kavrel::Orvo::Indexing {
namespace {

// The laser is on the floor at the origin, the detector further along +x.
constexpr QVector3D Up{0, 1, 0};
constexpr float DetectorDistance = 3.4f;
// Seconds in which the user sees the laser at rest before it moves.
constexpr double MoveDelay = 0.4, MoveDuration = 1.6;

// From 0 to 1, easing in and out.
float Progress(double seconds) {
  auto const time = static_cast<float>(std::clamp((seconds - MoveDelay) / MoveDuration, 0.0, 1.0));
  return time * time * (3 - 2 * time);
}

Pose Yawed(float degrees, QVector3D position = {}) { return {position, QQuaternion::fromAxisAndAngle(Up, degrees)}; }

float BaseAngle(LaserIndexStep const& step) { return step.Axis() == SpiritLevelDirection::Y ? -90 : 0; }

// A level arrow around a vertical axis. A positive sweep is clockwise from above; `middle` 0 is nearest to the viewer.
SceneObject TurnArrow(QString const& name, QVector3D centre, float radius, float middle, float sweep) {
  float const half = 0.035f + 0.03f * radius;
  return {.Name = name,
          .Place{centre, QQuaternion::fromAxisAndAngle({0, 0, 1}, 90)},
          .Paint = ColorConstants::ActiveBright,
          .Arc = ArcMesh{.Inner = radius - half,
                         .Outer = radius + half,
                         .From = middle - 90 - sweep / 2,
                         .To = middle - 90 + sweep / 2,
                         .HasArrowHead = true}};
}

void AddScrew(SceneContent& content, SceneObject const& base, QString const& axis, bool isHighlighted,
              std::optional<double> tilt) {
  SceneObject const screw{.Name = axis + "Screw",
                          .Model = "LaserScrew",
                          .Place{base.Point(axis + "Screw") - Models::Floor * Up},
                          .Paint = isHighlighted ? ColorConstants::ActiveBright : SceneColors::Stationary,
                          .HasShadow = false,
                          .FadeTime = 0.3f};
  content.Objects << screw;
  if (tilt) content.Objects << TurnArrow(axis + "ScrewArrow", screw.Point("Top"), 0.36f, 20, *tilt > 0 ? 270 : -270);
  if (tilt || isHighlighted)
    content.Plates << ScenePlate{
        .Position = screw.Point("Top") * QVector3D(1.7f, 2, 1.7f), .Text = axis, .IsRound = true};
}

}  // namespace

SceneContent LaserIndexScene(LaserIndexStep const& step, double seconds, double tiltX, double tiltY) {
  using enum StepKind;
  float const progress = Progress(seconds);
  bool const turns = step.Kind == Rotate180 || step.Kind == Rotate90;
  LaserIndexStep const& before = turns ? *StepOf(LaserIndexFSMState(static_cast<int>(step.State) - 1)) : step;
  float const bodyTurn = step.Kind == Rotate180 ? 180 : step.BodyAngle - before.BodyAngle;
  float const baseTurn = BaseAngle(step) - BaseAngle(before);
  // With a higher lift the laser's head would be outside the picture.
  QVector3D const lift = step.Kind == Place ? 0.45f * (1 - progress) * Up : QVector3D();
  bool const isAtRest = progress >= 1 || (!turns && step.Kind != Place);

  SceneObject const base{.Name = "Base",
                         .Model = "LaserBase",
                         .Place = Yawed(BaseAngle(before) + baseTurn * progress, lift),
                         .HasShadow = lift.isNull()};
  SceneObject const body{
      .Name = "Body", .Model = "LaserBody", .Place = Yawed(before.BodyAngle + bodyTurn * progress, lift)};
  SceneObject const head{
      .Name = "Head",
      .Model = "LaserHead",
      .Place{lift},
      .Paint = step.Kind == CenterHorizontally ? ColorConstants::ActiveBright : SceneColors::Stationary,
      .FadeTime = 0.3f};
  SceneObject const detector{.Name = "Detector",
                             .Model = "DetectorOnStand",
                             .Place{{DetectorDistance, 0, 0}},
                             .Paint = step.ZeroesDetector() ? ColorConstants::ActiveBright : SceneColors::Stationary,
                             .FadeTime = 0.3f};
  Bounds const room{{-1.4f, Models::Floor, -1.5f}, {DetectorDistance + 0.2f, 0.6f, 1.5f}};

  SceneContent content{.Objects{BasePlate(room), base, body, head, detector}};
  if (isAtRest) content.Objects << Beam("Beam", head.Point("Laser"), detector.Point("Window"));
  int const marks = step.Kind == Place ? 0 : step.Kind == Mark ? static_cast<int>(4 * progress) : 4;
  for (int i = 0; i < marks; ++i) {
    content.Objects << SceneObject{.Name = QString("Mark%1").arg(i),
                                   .Model = "FloorMark",
                                   .Place = Yawed(-90.f * i),
                                   .Paint = step.Kind == Mark ? ColorConstants::ActiveBright : ColorConstants::Ink,
                                   .HasShadow = false};
  }

  bool const isY = step.Axis() == SpiritLevelDirection::Y;
  auto const arrow = [&step](double tilt) { return step.IsLevelling() ? std::optional(tilt) : std::nullopt; };
  AddScrew(content, base, "X", step.Kind == Adjust && !isY, arrow(tiltX));
  AddScrew(content, base, "Y", step.Kind == Adjust && isY, arrow(tiltY));

  if (turns) {
    bool const isBody = step.Kind == Rotate180;
    float const sweep = isBody ? bodyTurn : baseTurn;
    content.Objects << TurnArrow("TurnArrow", (isBody ? 0.3f : -0.9f) * Up, isBody ? 0.95f : 1.6f, 20, sweep);
    content.Plates << ScenePlate{.Position{-1.1f, 0.95f, 0}, .Text = QString("%1°").arg(std::abs(sweep))};
  }
  content.Camera = {.Subject = room.United(BasePlate(room).Box()).Corners(), .Yaw = -8, .Pitch = 27};
  return content;
}

}  // namespace Kavrel::Orvo::Indexing
