#include "programs/shaft/scene/vertical/FlangePicture.h"

#include <QtMath>

#include "foundation/types/ColorConstants.h"
#include "foundation/types/MathA.h"
#include "programs/shaft/model/ShaftCalcContext.h"
#include "programs/shaft/model/ShaftDataModel.h"
#include "programs/shaft/scene/measuring/RotationDisc.h"
#include "programs/shaft/scene/misalignment/RotateAndTransform.h"

namespace Kavrel::Orvo::Shaft {
namespace {

// From the axes of a horizontal row (x from S to M, y to 12 o'clock, z to 3), and back.
Pose const Upright{.Rotation{0.5f, 0.5f, 0.5f, 0.5f}}, Lying{.Rotation{0.5f, -0.5f, -0.5f, -0.5f}};

// As in assets/machines/vertical.txt.
constexpr float BaseY = -1.9f, FlangeY = 1.55f, BoltY = 1.8f, MotorTopY = 4.55f;
constexpr float FlangeRadius = 1.5f, BoltCircleRadius = 1.26f;
// Detectors and spacer shaft are made smaller, to fit into the stand.
constexpr float DetectorY = 0.75f, DetectorScale = 0.72f, SpacerEndY = 0.42f;
constexpr QVector3D SpacerScale{SpacerEndY / 1.1f, 0.8f, 0.8f};

QVector3D AtClock(float degrees, float radius, float y) {
  return {radius * std::sin(qDegreesToRadians(degrees)), y, radius * std::cos(qDegreesToRadians(degrees))};
}

ScenePlate ClockMark(int hour, float radius, float y) {
  return {AtClock(hour * 30, radius, y),
          QString::number(hour),
          "Icon.Duration",
          ColorConstants::BackgroundLight,
          ColorConstants::BackgroundAccent,
          0.85f,
          true};
}

QList<QVector3D> Section(float from, float to, float halfWidth) {
  return {{-halfWidth, from, 0}, {halfWidth, to, 0}, {0, from, -halfWidth}, {0, to, halfWidth}};
}

// A distance along the shafts, with its line and field at x.
Dimensions::Annotation Height(QString const& key, float from, float to, float x) {
  float const side = x < 0 ? -1 : 1, start = x < 0 ? -1.3f : 0.45f;
  return {.Position{start, from, 0},
          .Distances{{.Other = QVector3D(start, to, 0),
                      .Offset{x - start, 0, 0},
                      .InputKey = key,
                      .InputOffset{0.25f * side, 0, 0},
                      .InputLineOffset = 0.5f,
                      .AlongAxis = Dimensions::Axis::Y}}};
}

}  // namespace

bool FlangePicture::HasSpacer() const { return m_Model.Coupling(0).CouplingType() == TrainItemType::SpacerShaft; }

SceneContent FlangePicture::Machines(Pose const& motion) const {
  Pose const motor = Upright * motion * Lying;
  SceneContent content;
  content.Objects = {{.Name = "Base", .Model = "VerticalBase", .Paint = SceneColors::Stationary, .HasShadow = false},
                     {.Name = "Stand", .Model = "VerticalStand", .Paint = SceneColors::Stationary, .HasShadow = false},
                     {.Name = "Flange", .Model = "VerticalFlange", .Count = m_Model.Bolts(), .Place = motor},
                     {.Name = "Motor", .Model = "VerticalMotor", .Place = motor}};
  float const end = HasSpacer() ? SpacerEndY : 0;
  QVector3D const scale = HasSpacer() ? SpacerScale : QVector3D(1, 1, 1);
  Pose const lower{{-end, 0, 0}, QQuaternion::fromAxisAndAngle(1, 0, 0, S.Angle), scale};
  Pose const upper{{end, 0, 0}, QQuaternion::fromAxisAndAngle(1, 0, 0, M.Angle) * QQuaternion(0, 0, 1, 0), scale};
  content.Objects << SceneObject{.Name = "HubS", .Model = "Hub", .Place = Upright * lower}
                  << SceneObject{.Name = "HubM", .Model = "Hub", .Place = Upright * motion * upper};
  if (HasSpacer()) {
    QVector3D const top = (motion * upper).Position, along = top - lower.Position;
    Pose const spacer{top - along / 2, QQuaternion::rotationTo({1, 0, 0}, along) * lower.Rotation,
                      scale * QVector3D(along.length() / (2 * end), 1, 1)};
    content.Objects << SceneObject{.Name = "Spacer", .Model = "Spacer", .Place = Upright * spacer};
  }
  return content;
}

void FlangePicture::AddDetectors(SceneContent& content, Pose const& motion) const {
  auto const detector = [](bool isM, DetectorMount const& mount, Pose const& carrier) {
    Pose const place{{isM ? DetectorY : -DetectorY, 0, 0},
                     QQuaternion::fromAxisAndAngle(1, 0, 0, mount.Angle),
                     QVector3D(1, 1, 1) * DetectorScale};
    return SceneObject{.Name = isM ? "DetectorM" : "DetectorS",
                       .Model = SelectDetectorModel(isM, mount.UnitName),
                       .Place = Upright * carrier * place};
  };
  SceneObject const s = detector(false, S, {}), m = detector(true, M, motion);
  QVector3D const fromS = s.Point("Laser"), fromM = m.Point("Laser");
  content.Objects << s << m << Beam("BeamS", fromS, {fromS.x(), fromM.y(), fromS.z()})
                  << Beam("BeamM", fromM, {fromM.x(), fromS.y(), fromM.z()});
}

SceneContent FlangePicture::Dimensioned(bool inReport) const {
  using Dimensions::Annotation;
  SceneContent content = Machines();
  AddDetectors(content);

  QList<Annotation> points{Height("0-S-M", -DetectorY, DetectorY, -1.9f)};
  if (HasSpacer())
    points << Height("0-S-A", -DetectorY, -SpacerEndY, 1.9f) << Height("0-A-B", -SpacerEndY, SpacerEndY, 1.9f);
  else
    points << Height("0-S-C", -DetectorY, 0, 1.9f);
  points << Annotation{.Position{-BoltCircleRadius, BoltY, 0},
                       .Distances{{.Other = QVector3D(BoltCircleRadius, BoltY, 0),
                                   .Offset{0, MotorTopY + 0.25f - BoltY, 0},
                                   .InputKey = "FlangeDiameter",
                                   .InputOffset{2.15f - BoltCircleRadius, 0, 0},
                                   .InputLineOffset = 1}}}
         << Annotation{.Position{BoltCircleRadius + 0.12f, BoltY, 0},
                       .Distances{{.InputKey = "Bolts", .InputOffset{2.03f - BoltCircleRadius, 0, 0}}}}
         << Annotation{.Position{-3, BoltY, 0},
                       .Distances{{.InputKey = "0-RPM", .RenderIn = Dimensions::RenderEnvironment::Scene}}};
  content.Annotations = Dimensions::AnnotationManager{.CanMirror = false, .InReport = inReport}.UpdateLineLists(points);
  content.Camera = {.Subject = Section(BaseY, MotorTopY + 0.25f, 1.6f), .Pitch = 10, .IsOrthographic = inReport};
  return content;
}

SceneContent FlangePicture::CloseUp(int slot) const {
  SceneContent content = Machines();
  AddDetectors(content);
  float const from = std::array{BaseY, -1.f, FlangeY}[slot], to = std::array{0.f, 1.f, MotorTopY}[slot];
  content.Camera = {.Subject = Section(from, to, 2), .Yaw = 15, .Pitch = 14};
  return content;
}

SceneContent FlangePicture::Measure(RotationDisc const& disc) const {
  SceneContent content = Machines();
  for (QString const name : {"Stand", "Flange", "Motor"}) {
    content.Find(name)->Alpha = 0.1f;
    content.Find(name)->FadeTime = 0.5f;
  }
  // The shaft stays visible: it carries the upper detector.
  content.Objects << SceneObject{.Name = "Shaft", .Model = "VerticalShaft"};
  for (QString const name : {"Base", "Shaft"}) content.Find(name)->Haze = 0.4f;
  AddDetectors(content);

  // Below both detectors, and wider than they reach, so that neither hides the other.
  constexpr float discY = -1.1f, discScale = 1.7f;
  Pose const mount = Upright * Pose{{discY, 0, 0}, {}, QVector3D(1, 1, 1) * discScale};
  SceneContent lying;
  disc.Draw(lying, 0, MathA::Average(S.Angle, M.Angle));
  for (SceneObject& object : lying.Objects) object.Place = mount * object.Place;
  for (ScenePlate& plate : lying.Plates) plate.Position = mount.Map(plate.Position);
  content.Objects << lying.Objects;
  content.Plates = lying.Plates;
  content.Camera = {.Subject = Section(discY, DetectorY + 0.2f, 1.1f * discScale), .Yaw = -20, .Pitch = 28};
  return content;
}

SceneContent FlangePicture::Result(ShaftCalcContext const* result, Direction plane, bool withDetectors) const {
  Pose motion;
  if (TrainCoupling const* const coupling = result ? result->Couplings().at(0).Result : nullptr) {
    ShaftMachineSlot motor;
    motor.Points["LeftShaft"] = {};
    IOffsetAngle const& values = coupling->CouplingOffsetAngle();
    motion = RotateNoLock(motor, plane, values.Angle(plane), values.Offset(plane), true);
    // The flange tilts about its low edge, which stays on the stand.
    QVector3D const axis = motion.Rotation.rotatedVector({1, 0, 0});
    motion.Position.setX(FlangeRadius * std::hypot(axis.y(), axis.z()) + FlangeY * (1 - axis.x()));
  }
  SceneContent content = Machines(motion);
  if (withDetectors) AddDetectors(content, motion);
  bool const isV = plane == Direction::V;
  float const yaw = isV ? -90 : 180;
  // The stand's open side faces the camera.
  content.Find("Stand")->Place = Pose().Turned({}, {0, 1, 0}, yaw);

  Pose const moved = Upright * motion;
  content.Lines = {{{0, BaseY - 0.2f, 0}, {0, MotorTopY + 0.3f, 0}},
                   {moved.Map({}), moved.Map({MotorTopY + 0.3f, 0, 0}), ColorConstants::ActiveBright, true, 3}};
  for (int const hour : {isV ? 6 : 3, isV ? 12 : 9}) content.Plates << ClockMark(hour, 3, 0);
  content.Camera = {Section(BaseY - 0.1f, MotorTopY + 0.45f, 4), yaw, 0, true, false};
  return content;
}

SceneContent FlangePicture::ShimView() const {
  int const bolts = m_Model.Bolts();
  SceneContent content;
  content.Objects << *Machines().Find("Flange");
  for (int i = 0; i < bolts; ++i) {
    float const angle = 270 + 360.f * i / bolts;
    content.Points[QStringLiteral("Bolt%1").arg(i + 1)] = AtClock(angle, BoltCircleRadius, BoltY);
    content.Plates << ScenePlate{AtClock(angle, FlangeRadius + 0.25f, BoltY),
                                 QString::number(i + 1),
                                 {},
                                 ColorConstants::ActiveBrightAccent,
                                 Qt::white,
                                 1.1f,
                                 true};
  }
  for (int const hour : {3, 6, 9, 12}) content.Plates << ClockMark(hour, 0.72f, BoltY);
  content.Camera = {Bounds{{-2, BoltY, -2}, {2, BoltY, 2}}.Corners(), 0, 90, true, false};
  return content;
}

}  // namespace Kavrel::Orvo::Shaft
