#include "app/demo/StraightnessDemo.h"

#include <numbers>

#include "programs/straightness/StraightnessProgram.h"

namespace Kavrel::Orvo {

void StraightnessDemo::OnFrame(double elapsed) {
  auto const* const program = qobject_cast<Straightness::StraightnessProgram*>(m_Programs.Running());
  if (!program) return m_Machine.reset();
  if (program->LaserIndexing.IsRunning()) return;
  if (!m_Machine) {
    m_Machine.emplace(m_Settings, 0);
    m_Settings.SetSlopes(4e-5, -2e-5);  // the user has levelled the laser
  }
  m_Settings.IsOnShafts = true;  // again after an indexing
  auto const& logic = program->MeasurementLogic;
  if (logic.MeasurementFSM.IsAcquiring() || m_Settings.Hold) return;

  // From 0 at the first point to 1 at the last.
  auto const& points = program->DataModel.CurrentData();
  auto const* const active = program->DataModel.Find(logic.MeasurementFSM.ActivePoint());
  double along = 0;
  if (active && points.size() > 1) {
    auto const before = std::ranges::count_if(points, [&](auto const& one) { return one.Distance < active->Distance; });
    along = static_cast<double>(before) / static_cast<double>(points.size() - 1);
  }
  // In mm: the beam is not quite parallel to the rail, which has a bow upwards and a wave to the side. With up to eight
  // points, none is within the noise of a multiple of 0.05, which may be a limit.
  using std::numbers::pi;
  double const high = 0.04 + 0.28 * along + 0.24 * std::sin(pi * along);
  double const side = -0.11 + 0.15 * along + 0.07 * std::sin(2 * pi * along);

  // Four quarter turns, then the positions between them.
  auto const count = active && logic.IsBoreCenter() ? std::ssize(active->Values) : 0;
  m_Machine->GlideTo(static_cast<double>(90 * count + 45 * (count / 4)), 2 * elapsed);
  double const turn = m_Machine->Angle() * pi / 180;
  // The detector turns with the rod, and sees the spot move against its own movement.
  m_Settings.MPsdY = -(high * std::cos(turn) - side * std::sin(turn));
  m_Settings.MPsdX = -(high * std::sin(turn) + side * std::cos(turn));
}

}  // namespace Kavrel::Orvo
