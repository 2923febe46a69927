#include "programs/belt/scene/BeltDrive.h"

#include <QtMath>

#include "foundation/types/ColorConstants.h"
#include "programs/belt/scene/PulvoResultRotation.h"
#include "scene/models/Models.h"

namespace Kavrel::Orvo::Pulvo {
namespace {

constexpr float CentreDistance = 4;
// To the middle of the belt, as in assets/machines/belt.txt.
constexpr float BeltRadiusM = 0.5875f, BeltRadiusS = 0.8875f, BeltDepth = 0.285f;
constexpr char const* MotorModel = "ElectricMotor";

Pose StandingAt(float x) { return {{x, 0, 0}, QQuaternion::fromAxisAndAngle(0, 1, 0, 90)}; }

// The model counts its feet from the far end.
QVector3D MotorFoot(int number) { return Models::Get(MotorModel).Points.value(number == 1 ? "F2" : "F1"); }

}  // namespace

BeltDrive::BeltDrive(bool isLeft, Pose const& deflection)
    : Side(isLeft ? -1 : 1), m_M(StandingAt(Side * CentreDistance / 2)), m_S(StandingAt(-Side * CentreDistance / 2)) {
  float const unit = (MotorFoot(1).x() - MotorFoot(2).x()) / (FrontPivotDistance + BackPivotDistance);
  // At this height a vertical angle shifts the sheave least along its shaft.
  QVector3D const origin = m_M.Map({MotorFoot(1).x() - FrontPivotDistance * unit, -1.47f * unit, 0});
  m_M = Pose{origin + deflection.Position * unit, deflection.Rotation} * m_M.Moved(-origin);
}

Pose BeltDrive::Facing(bool isM) const {
  bool const isOnTheRight = (Side > 0) == isM;
  return Place(isM) * Pose{.Rotation = QQuaternion::fromAxisAndAngle(1, 0, 0, isOnTheRight ? 0 : 180)};
}

QList<SceneObject> BeltDrive::Machine(bool isM) const {
  QString const name = isM ? "M" : "S";
  return {{.Name = name,
           .Model = isM ? MotorModel : "FlangeFan",
           .Place = Place(isM),
           .Paint = isM ? SceneColors::Movable : SceneColors::Stationary,
           .IsMirrored = !isM && Side < 0},
          {.Name = name + "_Sheave", .Model = "Sheave" + name, .Place = Place(isM)},
          {.Name = name + "_Belt", .Model = "BeltWrap" + name, .Place = Facing(isM)},
          {.Name = name + "_Unit",
           .Model = isM ? "BeltReceiver" : "BeltLaser",
           .Place = Facing(isM),
           .Paint = ColorConstants::WarningBright}};
}

QList<SceneObject> BeltDrive::Strands() const {
  // The belt leaves both sheaves at the same angle, a little towards the smaller one.
  float const lean = (BeltRadiusS - BeltRadiusM) / CentreDistance;
  QList<SceneObject> strands;
  for (float const up : {1.f, -1.f}) {
    auto const tangent = [&](bool isM) {
      float const radius = isM ? BeltRadiusM : BeltRadiusS;
      return Place(isM).Map({-BeltDepth, up * radius * std::sqrt(1 - lean * lean), Side * radius * lean});
    };
    QVector3D const from = tangent(Side < 0), way = tangent(Side > 0) - from;
    strands << SceneObject{.Name = up > 0 ? "UpperStrand" : "LowerStrand",
                           .Model = "BeltStrand",
                           .Place{from, QQuaternion::rotationTo({1, 0, 0}, way), {way.length(), 1, 1}}};
  }
  return strands;
}

SceneObject BeltDrive::LaserPlane() const {
  QVector3D const from = Machine(false).last().Point("Laser");
  // The laser plane is aimed at the device, but stays parallel to the stationary sheave.
  QVector3D const way = (Machine(true).last().Point("Laser") - from) * QVector3D(1, 1, 0);
  float const angle = qRadiansToDegrees(std::atan2(way.y(), way.x()));
  return {.Name = "LaserPlane",
          .Model = "LaserFan",
          .Place{from, QQuaternion::fromAxisAndAngle(0, 0, 1, angle), {way.length(), 0.5f, 1}},
          .Paint = ColorConstants::WarningBright,
          .Alpha = 0.3f,
          .HasShadow = false};
}

SceneObject BeltDrive::Plate() const {
  float const half = CentreDistance / 2 + 1.2f;
  SceneObject plate = BasePlate({{-half, 0, -2.5f}, {half, 0, 2.5f}});
  plate.Place.Position.setZ(2.1f);
  return plate;
}

QList<SceneObject> BeltDrive::All() const { return Machine(false) + Machine(true) + Strands() << LaserPlane(); }

QVector3D BeltDrive::Foot(int number) const { return m_M.Map({MotorFoot(number).x(), Models::Floor, Side * 1.02f}); }

}  // namespace Kavrel::Orvo::Pulvo
