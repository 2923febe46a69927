#include "calculations/train/TrainReferenceHandler.h"

namespace Kavrel::Orvo {

void TrainReferenceHandler::UpdateReferencePointCalculations() {
  if (Mode() != StraightnessReferenceMode::SingleReferencePoint) {
    StraightnessReferenceHandler::UpdateReferencePointCalculations();
    return;
  }
  auto const foot = ReferencePoint1();
  if (!foot) return;
  m_Vertical.Offset = foot->VerticalRawValue() - m_Vertical.Incline * foot->Distance();
  m_Horizontal.Offset = foot->HorizontalRawValue() - m_Horizontal.Incline * foot->Distance();
}

}  // namespace Kavrel::Orvo
