/*
 * Assembles a fixed scene of two machines, their coupling and two detectors, with beams and
 * dimensions measured from the detectors. PrepareScene builds the detectors first, since the beams
 * and CouplingDimensions read points from them. The camera comes last: its subject joins the
 * outline of the machines with the points of the annotations, so these must be in the content by
 * then.
 */
#include "programs/trend/TremoraScene.h"

#include "scene/models/Models.h"

namespace Kavrel::Orvo::Tremora {

static Dimensions::Lists CouplingDimensions(SceneObject const& s, SceneObject const& m) {
  using Dimensions::Annotation;
  constexpr QVector3D Up{0, 0.12f, 0};
  auto const onFloor = [](QString const& name, float x) {
    return Annotation{name, {x, Models::Floor, 0}, {}, {{x, -0.45f, 0}}};
  };
  // Both ends of the upper line take the height of S, which keeps it level. Mapping the origin
  // through Place gives each detector's own x: -1.28 and 1.28, so the line is 2.56 long.
  float const top = s.Point("Top").y(), left = s.Place.Map({}).x(), right = m.Place.Map({}).x();
  Annotation topM{"M", {right, top, 0}};
  topM.Distances << Dimensions::Distance{
      .Other = QVector3D(left, top, 0), .Offset = Up, .InputKey = "S-M", .InputOffset = Up, .InputLineOffset = 0.5f};
  Annotation const floorS = onFloor("S", left);
  Annotation floorC = onFloor("C", 0);
  floorC.Distances << Dimensions::Distance{.Other = floorS.Position,
                                           .Offset = {0, -0.3f, -1.6f},
                                           .Horizontal = true,
                                           .InputKey = "S-C",
                                           .InputOffset = -Up,
                                           .InputLineOffset = 0.5f};
  return Dimensions::AnnotationManager().UpdateLineLists({topM, floorS, floorC});
}

SceneContent PrepareScene() {
  SceneObject const coupling{.Name = "Coupling", .Model = "ShortFlex"};
  // On the bearing housings: the shafts may turn during the recording.
  auto const detector = [](QString const& letter, float x) {
    return SceneObject{
        .Name = "Detector" + letter, .Model = "Detector" + letter, .Place = {{x, 0.3f, 0}}, .HasShadow = false};
  };
  SceneObject const s = detector("S", -1.28f), m = detector("M", 1.28f);
  SceneObject const stationary{.Name = "S", .Model = "Pump", .Paint = SceneColors::Stationary};
  // The quaternion (0, 0, 1, 0) is a half turn about the vertical axis: a point at x = 1 goes to x
  // = -1.
  SceneObject const movable{
      .Name = "M", .Model = "ElectricMotor", .Place = {{}, QQuaternion(0, 0, 1, 0)}, .IsMirrored = true};
  // A beam ends at the x of the other laser point but keeps its own y and z, so it runs parallel
  // to the x axis even if the two points differ in height or depth.
  auto const beam = [](QString const& name, SceneObject const& from, SceneObject const& to) {
    QVector3D const laser = from.Point("Laser");
    return Beam(name, laser, {to.Point("Laser").x(), laser.y(), laser.z()});
  };
  Bounds const row = Bounds::Around(stationary.Box().Corners() + movable.Box().Corners());

  SceneContent content;
  content.Objects = {stationary, coupling, movable, s, m, beam("BeamS", s, m), beam("BeamM", m, s), BasePlate(row)};
  content.Annotations = CouplingDimensions(s, m);
  // The subject is flat: the corners of a deep box would stand far out in perspective.
  Bounds const subject{{row.Min.x() - 0.7f, 0, 0}, {row.Max.x() + 0.7f, row.Max.y(), 0}};
  content.Camera.Subject = subject.Corners() + content.Annotations.Points();
  return content;
}

}  // namespace Kavrel::Orvo::Tremora
