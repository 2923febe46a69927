#include "programs/trend/pages/NoteDialogs.h"

#include "foundation/Log.h"
#include "platform/EnumName.h"

namespace Kavrel::Orvo::Tremora {

AddTemperatureDialogVM::AddTemperatureDialogVM(TremoraDataModel& dataModel)
    : m_StartTemperature(dataModel.StartTemperature()),
      m_StopTemperature(dataModel.StopTemperature()),
      m_DataModel(dataModel) {}

void AddTemperatureDialogVM::SaveTemperature() {
  m_DataModel.SetStopTemperature(StopTemperature());
  m_DataModel.SetStartTemperature(StartTemperature());
  RequestClose();
}

MachineConditionDialogVM::MachineConditionDialogVM(TremoraDataModel& dataModel)
    : m_CurrentMachineCondition(EnumName(dataModel.MachineCondition())), m_DataModel(dataModel) {}

void MachineConditionDialogVM::ChangeStartCondition(QString const& name) {
  if (EnumFromName<MachineCondition>(name)) return SetCurrentMachineCondition(name);
  Log::Error(MODULE, u"{0} is not a valid value for MachineCondition", name);
}

void MachineConditionDialogVM::SaveMachineCondition() {
  if (auto const condition = EnumFromName<MachineCondition>(CurrentMachineCondition())) {
    m_DataModel.SetMachineCondition(*condition);
  }
  RequestClose();
}

}  // namespace Kavrel::Orvo::Tremora
