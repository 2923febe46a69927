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
