#include "programs/shaft/prepare/tolerances/ShaftCouplingToleranceTableVM.h"

namespace Kavrel::Orvo::Shaft {

ShaftCouplingToleranceTableVM::ShaftCouplingToleranceTableVM(SimpleShaftToleranceManager& manager,
                                                             SimpleShaftToleranceManager::TablePointer table)
    : ToleranceTable(std::move(table)),
      m_CanBeDeleted(manager.IsUserTable(ToleranceTable)),
      m_SpeedChanged(
          manager.SubscribePropertyChanged("Criterion", [this, &manager] { ShowLimitsFor(manager.RPM()); })) {
  ShowLimitsFor(manager.RPM());
}

void ShaftCouplingToleranceTableVM::ShowLimitsFor(double speed) {
  SetRPM(speed);
  OffsetAngleTolerance const& limits = ToleranceTable->ByRPM(speed);
  OffsetAngleTolerances.Clear();
  for (int grade = 0; grade < limits.Offset.Count(); ++grade) {
    auto row = std::make_unique<OffsetAngleToleranceVM>();
    row->SetGrading(grade);
    row->SetColor(ToleranceTable->GradingBackground(grade));
    row->SetGradingKey(ToleranceTable->GetToleranceLevelTranslationKey(grade));
    row->SetOffset(limits.Offset.Item(grade));
    row->SetAngle(limits.Angle.Item(grade));
    OffsetAngleTolerances.Add(std::move(row));
  }
}

}  // namespace Kavrel::Orvo::Shaft
