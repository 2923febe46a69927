#include "devices/demo/DemoMachine.h"

#include <algorithm>

#include "foundation/types/MathA.h"

namespace Kavrel::Orvo {

DemoMachine::DemoMachine(DemoSettings& settings, double startAngle)
    : m_Settings(settings), m_SInclinometerOffset(settings.SInclinometerOffset.exchange(0)) {
  SetAngle(startAngle);
  Show({});
  settings.IsOnShafts = true;
  settings.SimulateValues = false;
}

DemoMachine::~DemoMachine() {
  m_Settings.IsOnShafts = false;
  m_Settings.SInclinometerOffset = m_SInclinometerOffset;
  m_Settings.SimulateValues = true;
  m_Settings.SetSlopes(0, 0);
  SetAngle(0);
}

void DemoMachine::SetAngle(double angle) {
  if (!m_Settings.IsTurnedByTilting())
    m_Settings.InclinometerBaseValue = -static_cast<float>(MathA::AdjustAngle180(angle));
}

void DemoMachine::GlideTo(double angle, double seconds) {
  double const reach = GlideSpeed * seconds;
  SetAngle(Angle() + std::clamp(MathA::AdjustAngle180(angle - Angle()), -reach, reach));
}

void DemoMachine::Show(ModelMachine const& shafts) {
  auto machine = shafts;
  machine.FixtureOffset = 0;  // as the demo devices report it
  auto const s = machine.S(Angle() - m_Settings.SInclinometerOffset), m = machine.M(Angle());
  m_Settings.SPsdX = s.PsdX;
  m_Settings.SPsdY = s.PsdY;
  m_Settings.MPsdX = m.PsdX;
  m_Settings.MPsdY = m.PsdY;
}

}  // namespace Kavrel::Orvo
