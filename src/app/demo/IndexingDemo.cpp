#include "app/demo/IndexingDemo.h"

#include <QtMath>

#include "app/demo/EachFrame.h"
#include "devices/demo/DemoSettings.h"
#include "gui/framework/frame/LayoutRootViewModel.h"
#include "programs/indexing/LaserIndexVM.h"

namespace Kavrel::Orvo {

IndexingDemo::IndexingDemo(FrameLoop& frames, DemoSettings& settings, LayoutRootViewModel const& root)
    : m_Settings(settings), m_Root(root), m_Frame(EachFrame(frames, [this](double elapsed) { OnFrame(elapsed); })) {}

void IndexingDemo::OnFrame(double elapsed) {
  auto const show = [this](QPointF tilt, QPointF inclinometer) {
    m_Settings.TiltX = tilt.x();
    m_Settings.TiltY = tilt.y();
    m_Settings.InclinometerZX = inclinometer.x();
    m_Settings.InclinometerZY = inclinometer.y();
  };
  auto const* const indexing = qobject_cast<Indexing::LaserIndexVM*>(m_Root.ViewModel());
  if (!indexing) {
    if (auto const saved = std::exchange(m_Saved, {})) {
      m_Settings.SimulateValues = saved->SimulateValues;
      m_Settings.IsOnShafts = false;
      show(saved->Tilt, saved->Inclinometer);
    }
    return;
  }
  if (!m_Saved) {
    m_Saved = {m_Settings.SimulateValues.exchange(false),
               {m_Settings.TiltX, m_Settings.TiltY},
               {m_Settings.InclinometerZX, m_Settings.InclinometerZY}};
  }
  if (m_Settings.Hold) return;

  // A user who taps early must find the laser in place when its readings are taken.
  auto const* const step = Indexing::StepOf(indexing->Fsm.Current());
  bool const isAcquiring = step && step->Kind == Indexing::StepKind::Calculation;
  double const share = isAcquiring ? 1 : 1 - std::exp(-4 * elapsed);
  Setup const target = Target(*indexing);
  m_Setup.Tilt += (target.Tilt - m_Setup.Tilt) * share;
  m_Setup.Spot += (target.Spot - m_Setup.Spot) * share;
  show(m_Setup.Tilt, m_Setup.Tilt * qRadiansToDegrees(1.0));
  m_Settings.IsOnShafts = true;
  m_Settings.MPsdX = m_Setup.Spot.x();
  m_Settings.MPsdY = m_Setup.Spot.y();
}

// How laser and detector stand when the step is done.
IndexingDemo::Setup IndexingDemo::Target(Indexing::LaserIndexVM const& indexing) const {
  using enum Indexing::StepKind;
  constexpr double distance = 5000;  // mm
  constexpr QPointF notLevel{0.003, -0.002};
  auto const* const step = Indexing::StepOf(indexing.Fsm.Current());
  auto const x = indexing.MeasurementModel.Axis(Indexing::SpiritLevelDirection::X);
  auto const y = indexing.MeasurementModel.Axis(Indexing::SpiritLevelDirection::Y);
  if (!step || !x || !y) return m_Setup;

  // Levelled by its own sensors, the beam is off by their remaining error: downwards first, upwards after the turn.
  QPointF const levelled(x->Tilt.IndexOffset(), y->Tilt.IndexOffset());
  QPointF const errors = TiltError - levelled;
  bool const isX = step->Axis() == Indexing::SpiritLevelDirection::X;
  double const halfSwing = (isX ? errors.x() : errors.y()) * distance;
  QPointF const adjusted = isX ? QPointF(TiltError.x(), levelled.y()) : QPointF(levelled.x(), TiltError.y());
  switch (step->Kind) {
    case Place:
    case Mark:
    case Rotate180:
    case Rotate90:
      return {levelled + notLevel, {4, 6}};
    case Level:
      return {levelled, {2, -1.5}};
    case Center:
    case LevelAndCenter:
      return {levelled, {}};
    case LevelAfterRotation:
      return {levelled, {2, 2 * halfSwing}};
    case CenterHorizontally:
      return {levelled, {0, 2 * halfSwing}};
    case Adjust:
      return {adjusted, {0, halfSwing}};
    default:
      return {adjusted, m_Setup.Spot};
  }
}

}  // namespace Kavrel::Orvo
