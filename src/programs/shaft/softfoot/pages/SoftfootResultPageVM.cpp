#include "programs/shaft/softfoot/pages/SoftfootResultPageVM.h"

#include "persistence/session/SessionManager.h"
#include "programs/shaft/softfoot/SoftfootProgram.h"

namespace Kavrel::Orvo::Shaft {

void SoftfootResultPageVM::OnEnter() {
  SoftfootPageVM::OnEnter();
  WhileShown(Owner.Services.Sessions, &SessionManager::IsLockedChanged, [this] { OnLockedChanged(); });
  OnLockedChanged();
}

void SoftfootResultPageVM::OnLockedChanged() {
  SoftfootDataModel const& model = Owner.DataModel;
  SetIsUnfinished(CanRemeasure() && (!HasResult() || model.OnlySomeFeetMeasured(SoftfootMachine::Left) ||
                                     model.OnlySomeFeetMeasured(SoftfootMachine::Right)));
  RefreshCommands();
}

bool SoftfootResultPageVM::HasResult() const {
  SoftfootDataModel const& model = Owner.DataModel;
  if (model.IsLocked()) return model.SoftfootAvailable();
  return model.AllFeetMeasured(SoftfootMachine::Left) || model.AllFeetMeasured(SoftfootMachine::Right);
}

bool SoftfootResultPageVM::CanRemeasure() const { return !Owner.DataModel.IsLocked(); }

char const* SoftfootResultPageVM::MessageKey() const {
  SoftfootDataModel const& model = Owner.DataModel;
  for (auto const machine : {SoftfootMachine::Left, SoftfootMachine::Right}) {
    bool const hasNewRound = model.SoftfootIsMeasuredForMachine(machine) && model.OnlySomeFeetMeasured(machine);
    if (hasNewRound && CanRemeasure()) return "SoftfootResultPage_Message_OtherFeet";
  }
  return HasResult() ? "SoftfootResultPage_Message_CalculatedResult" : "SoftfootResultPage_Message_CompleteMeasurement";
}

}  // namespace Kavrel::Orvo::Shaft
