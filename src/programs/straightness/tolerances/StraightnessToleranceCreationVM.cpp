#include "programs/straightness/tolerances/StraightnessToleranceCreationVM.h"

#include "programs/straightness/tolerances/StraightnessToleranceListVM.h"

namespace Kavrel::Orvo::Straightness {

StraightnessToleranceCreationVM::StraightnessToleranceCreationVM(StraightnessToleranceService& service,
                                                                 UnitAndResolutionHandler const& units,
                                                                 bool isBoreCenter)
    : m_Service(service), m_IsBoreCenter(isBoreCenter) {
  for (char const* const input : {"UseV", "UseH", "VMax", "VMin", "HMax", "HMin"}) {
    m_Inputs.push_back(SubscribePropertyChanged(input, [this, &units] {
      if (m_AutoGenerateName) SetName(ToleranceValues(ToStraightnessTolerance(), units));
      Validate();
    }));
  }
}

void StraightnessToleranceCreationVM::TypeName(QString const& name) {
  m_AutoGenerateName = name.isEmpty();
  SetName(name);
  Validate();
}

StraightnessToleranceSO StraightnessToleranceCreationVM::ToStraightnessTolerance() const {
  StraightnessToleranceSO tolerance;
  tolerance.Name = Name();
  if (UseV()) tolerance.SetVertical({{.Max = VMax(), .Min = VMin()}});
  if (UseH()) tolerance.SetHorizontal({{.Max = HMax(), .Min = HMin()}});
  return tolerance;
}

void StraightnessToleranceCreationVM::Validate() {
  SetIsNameTaken(m_Service.IsNameTaken(Name()));
  SetValid(m_Service.Validate(ToStraightnessTolerance()));
  RefreshCommands();
}

void StraightnessToleranceCreationVM::Submit() {
  m_Service.SetSessionTolerance(m_Service.Add(ToStraightnessTolerance()), true);
  RequestClose();
}

}  // namespace Kavrel::Orvo::Straightness
