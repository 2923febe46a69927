/*
 * Turns the position of a movable shaft, an offset and an angle in each of two planes, into
 * detector readings at a shaft angle. New distances and foot moves change that position, and
 * ShowOn copies the readings of both detectors into the test settings.
 */
#include "devices/demo/ModelMachine.h"

#include <cmath>
#include <numbers>

#include "devices/demo/DemoSettings.h"

namespace Kavrel::Orvo {
namespace {

ModelMachine::Reading SpotAt(ModelMachine const& machine, double z, double shaftAngle) {
  double const a = shaftAngle * std::numbers::pi / 180;
  double const v = machine.At(machine.V, z), h = machine.At(machine.H, z);
  return {shaftAngle, -(h * std::cos(a) + v * std::sin(a)), h * std::sin(a) - v * std::cos(a)};
}

}  // namespace

void ModelMachine::SetDistances(double sm, double sc, bool isMeasured) {
  ModelMachine const before = *this;
  // A NaN, zero or negative SM is ignored, which also keeps the division below valid.
  if (sm > 0) SM = sm;
  if (!std::isnan(sc)) SC = sc;
  if (!isMeasured || (SM == before.SM && SC == before.SC)) return;
  for (auto const plane : {&ModelMachine::V, &ModelMachine::H}) {
    // The line through both detectors is kept. With V at its defaults and SM going from 200 to
    // 100, 0.48 and 0.28 give an angle of -0.002 and an offset of 0.32.
    double const atS = before.At(before.*plane, 0), atM = before.At(before.*plane, before.SM);
    double const angle = (atM - atS) / SM;
    this->*plane = {atS + angle * SC, angle};
  }
}

void ModelMachine::MoveFeet(Plane& plane, double first, double second) const {
  double const tilt = (second - first) / F1F2;
  plane.Angle += tilt;
  plane.Offset += first - tilt * (SM + MF1 - SC);
}

ModelMachine::Reading ModelMachine::M(double shaftAngle) const { return SpotAt(*this, SM - FixtureOffset, shaftAngle); }

// It faces the opposite direction.
ModelMachine::Reading ModelMachine::S(double shaftAngle) const {
  auto const spot = SpotAt(*this, FixtureOffset, shaftAngle);
  return {-spot.Inclinometer, -spot.PsdX, spot.PsdY};
}

void ModelMachine::ShowOn(TestSettings& settings, double angleS, double angleM) const {
  auto const s = S(angleS), m = M(angleM);
  settings.MFollowsS = false;
  settings.SInclinometer = s.Inclinometer;
  settings.SPsdX = s.PsdX;
  settings.SPsdY = s.PsdY;
  settings.MInclinometer = m.Inclinometer;
  settings.MPsdX = m.PsdX;
  settings.MPsdY = m.PsdY;
}

}  // namespace Kavrel::Orvo
