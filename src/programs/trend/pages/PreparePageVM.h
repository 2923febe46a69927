#pragma once

#include "gui/controls/targets/DetectorPairVM.h"
#include "gui/dialogs/input/InputFieldVM.h"
#include "gui/dialogs/messages/MessageAreaVM.h"
#include "gui/framework/focus/FocusManager.h"
#include "programs/framework/ApplicationServices.h"
#include "programs/trend/TremoraFSM.h"
#include "programs/trend/TremoraMeasurementModel.h"
#include "scene/Scene.h"

namespace Kavrel::Orvo::Tremora {

// The user enters the two distances, chooses the detectors, and notes temperatures and machine condition.
class PreparePageVM : public ViewModelBase, public IFocusFinder, public IMessager {
  Q_OBJECT
  VIEW("Orvo/Trend/PreparePage.qml")
  Q_PROPERTY(Kavrel::Orvo::DetectorPairVM* DetectorVM READ DetectorVM CONSTANT)
  Q_PROPERTY(Kavrel::Orvo::Scene* Scene READ GetScene CONSTANT)
  Q_PROPERTY(Kavrel::Orvo::ObjectListModelBase* DetectorDistances READ GetDetectorDistances CONSTANT)
  NOTIFIED_READONLY(QString, Message)
  // A slot is empty and nothing is recorded yet: recorded values need no device.
  NOTIFIED_READONLY(bool, NeedsDetectors)
  NOTIFIED_READONLY(bool, NeedsDistances)
  // What the report says about the machine.
  NOTIFIED_READONLY(QString, ConditionText)
  COMMAND(ShowTemperatureInputDialog, [this] { OpenTemperatureDialog(); })
  COMMAND(MachineConditionDialogCommand, [this] { OpenMachineConditionDialog(); })
  COMMAND(EnterDistancesCommand, [this] { EnterDistances(); })
  COMMAND(
      MeasureCommand, [this] { m_Fsm.Fire(TremoraFSMEvent::Measure); },
      [this] { return m_Model.AllDistancesEntered() || m_DataModel.XAxisMax() > 0 || m_DataModel.IsLocked(); })

 public:
  PreparePageVM(ApplicationServices const& services, TremoraDataModel& dataModel, TremoraMeasurementModel& model,
                TremoraFSM& fsm);

  void OnEnter() override;
  void OnExit() override;
  void SetFindResponder(Find find) override;
  DetectorPairVM* DetectorVM() { return &m_DetectorVM; }

  // S-M, then S-C.
  ObjectListModel<InputFieldVM> DetectorDistances;

 private:
  static constexpr char const* InputFlow = "root/tremora/prepare/inputflow";

  Orvo::Scene* GetScene() { return &m_Scene; }
  ObjectListModelBase* GetDetectorDistances() { return &DetectorDistances; }
  void AddDistanceField(QString const& key, char const* property, char const* description, bool isNegatable);
  void OnFocusChanged(QQuickItem const* element);
  void EnterDistances();
  void UpdateResponder();
  void Update();
  char const* MessageKey() const;
  void OpenTemperatureDialog();
  void OpenMachineConditionDialog();
  void HideTitleAndMessage(bool isHidden);

  ApplicationServices const& m_Services;
  TremoraDataModel& m_DataModel;
  TremoraMeasurementModel& m_Model;
  TremoraFSM& m_Fsm;
  DetectorPairVM m_DetectorVM;
  Orvo::Scene m_Scene;
  Find m_FindResponder;
  bool m_MessageIsHidden = false;
};

}  // namespace Kavrel::Orvo::Tremora
