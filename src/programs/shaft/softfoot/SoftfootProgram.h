#pragma once

#include "programs/framework/ProgramBase.h"
#include "programs/shaft/softfoot/SoftfootDataModel.h"
#include "programs/shaft/softfoot/SoftfootMeasurementModel.h"
#include "programs/shaft/softfoot/SoftfootScene.h"
#include "programs/shaft/softfoot/pages/SoftfootMeasurementPageVM.h"
#include "programs/shaft/softfoot/pages/SoftfootPreparePageVM.h"
#include "programs/shaft/softfoot/pages/SoftfootResultPageVM.h"

namespace Kavrel::Orvo::Shaft {

// Checks that the feet of the two machines at one coupling stand firmly. The shaft program starts it, it works in that
// program's measurement, and going home leads back there.
class SoftfootProgram : public ProgramBase {
  Q_OBJECT
  VIEW("Orvo/Softfoot/SoftfootApp.qml")

 public:
  static constexpr char const* MODULE = "SoftfootProgram";
  static constexpr int FilterLevel = 4;

  explicit SoftfootProgram(ApplicationServices const& services);

  QString ProgramName() const override { return MODULE; }
  int DefaultFilterLevel() const override { return FilterLevel; }
  int MinimumFilterLevel() const override { return FilterLevel; }
  QString HomeIcon() const override { return "Icon.Softfoot.ReturnToShaft"; }
  bool MeasComplete() const override { return DataModel.AllFeetMeasured(); }
  QString CanNotFinalizeText() const override;
  void Start() override { FSM.Start(SoftfootFSMState::Start); }

  void SendEvent(SoftfootFSMEvent event) { FSM.SendEvent(event); }
  SoftfootSuperState State() const { return m_State; }
  using ProgramBase::Services;

  SoftfootMeasurementModel MeasurementModel;
  SoftfootDataModel DataModel;
  SoftfootFSM FSM;
  SoftfootScene Stage;
  // Element k shows foot index k + 1.
  ObjectListModel<SoftfootValueBoxVM> ValueVMs;
  SoftfootPreparePageVM SoftfootPrepareVM;
  SoftfootMeasurementPageVM SoftfootMeasurementVM;
  SoftfootResultPageVM SoftfootResultVM;

 private:
  BaseDataModel& Data() override { return DataModel; }
  void OnPrepare() override;
  void OnExiting() override;
  void OnLockedChanged() override;
  void GoHome() override { SendEvent(SoftfootFSMEvent::Exit); }

  void ConfigureDevices();
  void RestoreSessionState();
  void SetApplicationState(SoftfootSuperState state);
  void UpdateValueBoxes();
  void LoadPreviousProgram();

  SoftfootSuperState m_State = SoftfootSuperState::Prepare;
  std::array<WorkflowTask*, 2> m_MeasuringTasks{};
  std::vector<Subscription> m_Events;
};

}  // namespace Kavrel::Orvo::Shaft
