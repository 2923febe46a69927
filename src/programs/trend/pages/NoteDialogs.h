#pragma once

#include "gui/framework/ViewModelBase.h"
#include "programs/trend/TremoraDataModel.h"

// The two dialogs of the prepare page. They store nothing until the user saves.
namespace Kavrel::Orvo::Tremora {

class AddTemperatureDialogVM : public ViewModelBase {
  Q_OBJECT
  VIEW("Orvo/Trend/AddTemperatureDialog.qml")
  // In °C.
  NOTIFIED(double, StartTemperature)
  NOTIFIED(double, StopTemperature)
  COMMAND(AddTemperatureCommand, [this] { SaveTemperature(); })

 public:
  explicit AddTemperatureDialogVM(TremoraDataModel& dataModel);

 private:
  void SaveTemperature();

  TremoraDataModel& m_DataModel;
};

class MachineConditionDialogVM : public ViewModelBase {
  Q_OBJECT
  VIEW("Orvo/Trend/MachineConditionDialog.qml")
  // The name of a MachineCondition, as is the parameter of the command that changes it.
  NOTIFIED_READONLY(QString, CurrentMachineCondition)
  COMMAND(ChangeStartConditionCommand, [this](QVariant const& name) { ChangeStartCondition(name.toString()); })
  COMMAND(SaveMachineConditionCommand, [this] { SaveMachineCondition(); })

 public:
  static constexpr char const* MODULE = "MachineConditionDialogVM";

  explicit MachineConditionDialogVM(TremoraDataModel& dataModel);

 private:
  void ChangeStartCondition(QString const& name);
  void SaveMachineCondition();

  TremoraDataModel& m_DataModel;
};

}  // namespace Kavrel::Orvo::Tremora
