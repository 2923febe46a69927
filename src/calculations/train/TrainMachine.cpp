#include "calculations/train/TrainMachine.h"

#include "calculations/train/TrainCoupling.h"

namespace Kavrel::Orvo {

void TrainFoot::SetDistance(double value) {
  m_Distance = value;
  if (IsReferencePoint()) m_References.UpdateReferencePointCalculations();
}

double TrainFoot::RawValue(Direction direction) const {
  TrainCoupling const* const coupling = m_Machine.LeftCoupling;
  if (!coupling) return 0;
  return coupling->Offset(direction) + (m_Distance - coupling->GlobalDistanceC()) * coupling->Angle(direction);
}

double TrainFoot::ValueReferenced(Direction direction) const {
  return m_References.Referenced(direction, m_Distance, RawValue(direction));
}

void TrainFoot::SetIsReferencePoint(bool value) {
  if (value) {
    m_References.SetReferencePoint(*this);
  } else {
    m_References.UnsetReferencePoint(*this);
  }
}

}  // namespace Kavrel::Orvo
