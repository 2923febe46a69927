#include "calculations/shaft/SimpleShaftThermalGrowth.h"

namespace Kavrel::Orvo {

void ThermalGrowthSide::SetCouplingGrowth(double offset, double angle) {
  m_OffsetGrowth = offset;
  m_AngleGrowth = angle;
}

void ThermalGrowthSide::SetFeetGrowth(double distance1, double growth1, double distance2, double growth2) {
  double const slope = NumberOrNone((growth2 - growth1) / (distance2 - distance1));
  SetCouplingGrowth(growth1 - distance1 * slope, m_IsSmachine ? -slope : slope);
}

double SimpleShaftThermalGrowth::Offset(Direction direction) const {
  return direction == Direction::V ? MmachineVerticalSide.OffsetGrowth() - SmachineVerticalSide.OffsetGrowth()
                                   : MmachineHorizontalSide.OffsetGrowth() - SmachineHorizontalSide.OffsetGrowth();
}

double SimpleShaftThermalGrowth::Angle(Direction direction) const {
  return direction == Direction::V ? MmachineVerticalSide.AngleGrowth() + SmachineVerticalSide.AngleGrowth()
                                   : MmachineHorizontalSide.AngleGrowth() + SmachineHorizontalSide.AngleGrowth();
}

void SimpleShaftThermalGrowth::ClearAll() {
  for (auto* side : {&SmachineHorizontalSide, &SmachineVerticalSide, &MmachineHorizontalSide, &MmachineVerticalSide}) {
    side->ClearAll();
  }
}

}  // namespace Kavrel::Orvo
