#include "app/demo/BeltDemo.h"

#include <QtMath>

#include "programs/belt/PulvoProgram.h"

namespace Kavrel::Orvo {

void BeltDemo::OnFrame(double elapsed) {
  auto const* const program = qobject_cast<Pulvo::PulvoProgram*>(m_Programs.Running());
  m_Settings.IsOnSheave = program != nullptr;
  if (!program) {
    m_LiveSeconds = 0;
    return;
  }
  auto const& model = program->MeasurementModel;
  if (model.IsMeasure() && model.MeasurementState() == Pulvo::PulvoMeasurementState::Ready && !m_Settings.Hold)
    m_LiveSeconds += elapsed;

  // The user first sees how the motor stands; then each move takes four seconds.
  auto const corrected = [this](double found, double start) {
    double const t = std::clamp((m_LiveSeconds - start) / 4, 0., 1.);
    return found * (1 - t * t * (3 - 2 * t));
  };
  double const vertical = qDegreesToRadians(corrected(0.42, 4));
  double const horizontal = qDegreesToRadians(corrected(-0.33, 9));
  double const offset = corrected(1.8, 14);

  Pulvo::PulvoDataModel const& data = program->DataModel;
  double const widths = model.Result().DiscThicknessS() - model.Result().DiscThicknessM();
  auto const [x1, y1] = PulvoCalc::PsdPositions[1];
  for (int i = 0; i < 3; ++i) {
    auto const [x, y] = PulvoCalc::PsdPositions[i];
    m_Settings.BeltPsdY[i] = offset - widths + horizontal * (x - x1) + vertical * (data.IsLeft() ? y - y1 : y1 - y);
  }
}

}  // namespace Kavrel::Orvo
