#include "programs/shaft/scene/measuring/DetectorModels.h"

#include <algorithm>
#include <cmath>

#include "scene/models/Models.h"

namespace Kavrel::Orvo::Shaft {
namespace {

constexpr float DetectorHalfWidth = 0.28f;
// A beam that meets nothing ends this far behind the other detector.
constexpr float BeamOvershoot = 1.5f;

float BeamEnd(QVector3D laser, SceneObject const& target, ShaftSetupArranger const& row) {
  QVector3D const face = target.Point("Laser");
  if (std::hypot(face.y() - laser.y(), face.z() - laser.z()) < DetectorHalfWidth) return face.x();
  float const sense = face.x() > laser.x() ? 1 : -1;
  float length = std::abs(face.x() - laser.x()) + BeamOvershoot;
  for (int i = 0; i < row.Count(); i += 2) {
    auto const& [min, max] = row[i].Box;
    if (laser.y() < min.y() || laser.y() > max.y() || laser.z() < min.z() || laser.z() > max.z()) continue;
    // A machine's box starts at its shaft end; the body starts behind the detector.
    float const distance = (row[i].Box.Center().x() - laser.x()) * sense;
    if (distance > 0) length = std::min(length, distance);
  }
  return laser.x() + sense * length;
}

}  // namespace

QString SelectDetectorModel(bool isM, QString const& unitName) {
  // A simulated unit is named after its laser, such as "DemoSLine".
  bool const hasLineLaser =
      unitName.startsWith("OrvoBax") || unitName.startsWith("OrvoCuv") || unitName.endsWith("Line");
  return QString(hasLineLaser ? "LineDetector" : "Detector") + (isM ? 'M' : 'S');
}

void DrawDetectors(SceneContent& content, ShaftSetupArranger const& row, int coupling, DetectorMount const& s,
                   DetectorMount const& m) {
  for (bool const isM : {false, true}) {
    DetectorMount const& mount = isM ? m : s;
    QString const letter = isM ? "M" : "S";
    Pose const rest{{row[2 * coupling + 1].Points.value(letter).x(), 0, 0},
                    QQuaternion::fromAxisAndAngle(1, 0, 0, mount.Angle)};
    content.Objects << SceneObject{.Name = "Detector" + letter,
                                   .Model = SelectDetectorModel(isM, mount.UnitName),
                                   .Place = mount.Motion * rest,
                                   .HasShadow = false};
  }
}

void DrawBeams(SceneContent& content, ShaftSetupArranger const& row) {
  SceneObject const s = *content.Find("DetectorS"), m = *content.Find("DetectorM");
  auto const beam = [&](QString const& name, QVector3D laser, SceneObject const& target) {
    content.Objects << Beam(name, laser, {BeamEnd(laser, target, row), laser.y(), laser.z()});
  };
  beam("BeamS", s.Point("Laser"), m);
  beam("BeamM", m.Point("Laser"), s);
}

}  // namespace Kavrel::Orvo::Shaft
