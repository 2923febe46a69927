#include "app/demo/ValuesDemo.h"

#include "programs/values/ValuesProgram.h"
#include "programs/vibration/VibProgram.h"

namespace Kavrel::Orvo {

void ValuesDemo::OnFrame(double elapsed) {
  m_Settings.IsOnRunningMachine = qobject_cast<Vib::VibProgram*>(m_Programs.Running()) != nullptr;
  auto const* const program = qobject_cast<Values::ValuesProgram*>(m_Programs.Running());
  if (!program) return m_Machine.reset();
  if (program->LaserIndexing.IsRunning()) return;
  if (!m_Machine) {
    m_Machine.emplace(m_Settings, 0);
    m_Seconds = 0;
  }
  m_Settings.IsOnShafts = true;  // again after an indexing
  if (m_Settings.Hold) return;

  m_Seconds += elapsed;
  double const warmth = 1 - std::exp(-m_Seconds / 180), sway = std::sin(m_Seconds / 9);
  m_Settings.SPsdX = 0.04 - 0.02 * warmth;
  m_Settings.SPsdY = -0.11 - 0.03 * warmth + 0.004 * sway;
  m_Settings.MPsdX = -0.07 + 0.03 * warmth;
  m_Settings.MPsdY = 0.18 + 0.06 * warmth + 0.006 * sway;
  m_Settings.SetSlopes(3.2e-4 + 4e-5 * warmth + 4e-6 * sway, -1.5e-4 + 2e-5 * warmth);
}

}  // namespace Kavrel::Orvo
