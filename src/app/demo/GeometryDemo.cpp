#include "app/demo/GeometryDemo.h"

#include <numbers>

#include "programs/geometry/GeoBaseProgram.h"

namespace Kavrel::Orvo {

void GeometryDemo::OnFrame(double) {
  auto const* const program = qobject_cast<GeoBase::GeoBaseProgram*>(m_Programs.Running());
  if (!program) return m_Machine.reset();
  if (!m_Machine) m_Machine.emplace(m_Settings, 0);
  if (!program->MeasurementModel.SectionHandler.Active() || m_Settings.Hold) return;

  auto const& handler = program->MeasurementModel.SectionHandler;
  auto const& point = program->DataModel.Sections()[handler.ActiveSection()].Points[handler.ActivePoint()].Point;
  double const along = point ? point->XIndex / (program->DataModel.Entity.Columns() - 1.0) : 0.5;
  double const across = point ? point->YIndex : 0.5;
  double const height = HighCorner * along * across - 0.09 * std::sin(std::numbers::pi * along);
  // The laser is set up anew for each section, and never quite level.
  double const laser = 0.4 - 0.25 * handler.ActiveSection() + 0.1 * along - 0.06 * across;

  // On a higher point the beam meets the detector lower down.
  m_Settings.MPsdY = laser - height;
  m_Settings.MPsdX = 0.3 - 0.5 * along;
  m_Settings.SPsdY = height - laser;
  m_Settings.SPsdX = 0.2;
}

}  // namespace Kavrel::Orvo
