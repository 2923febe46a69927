#pragma once

#include "programs/belt/PulvoDataModel.h"
#include "programs/belt/PulvoMeasurementModel.h"
#include "programs/framework/ProgramBase.h"

namespace Kavrel::Orvo::Pulvo {

class MeasurementPageVM;
class PreparePageVM;
class PulvoSceneFSM;

// Aligns the two sheaves of a belt drive: a line laser is on the stationary one, the belt device on the movable one.
class PulvoProgram : public ProgramBase {
  Q_OBJECT

 public:
  explicit PulvoProgram(ApplicationServices const& services);
  ~PulvoProgram() override;

  QString ProgramName() const override { return "PulvoProgram"; }
  bool TemplateIsAvailable() const override { return true; }
  bool CanFinalize() const override { return !DataModel.DetectorValues().empty(); }
  QString CanNotFinalizeText() const override;
  void Start() override { FSM.Start(PulvoFSMState::Running); }
  // Opens the menu of the movable sheave, which has them, from the measuring page. Closing it leads back there.
  void ShowTolerances();
  void OnVeruMenuClosed();
  // On the prepare page, with the keypad open.
  void EnterDistance();

  PulvoDataModel DataModel;
  PulvoMeasurementModel MeasurementModel;
  PulvoFSM FSM;
  std::unique_ptr<PulvoSceneFSM> const SceneFSM;
  std::unique_ptr<MeasurementPageVM> const MeasurementVM;
  std::unique_ptr<PreparePageVM> const PrepareVM;
  std::unique_ptr<GenericReportPageVM> const ReportVM;

 private:
  void OnPrepare() override;
  void OnExiting() override;
  void OnLockedChanged() override;
  BaseDataModel& Data() override { return DataModel; }
  void DefinePageActions();
  void DefinePrepareActions();
  void OpenVeruMenu(bool isM);

  WorkflowTask* m_MeasureStep = nullptr;
  bool m_MenuIsFromMeasure = false;
  // The user's resolution, while a coarser one is shown.
  std::optional<PredefinedResolutions> m_PreviousResolution;
  std::vector<Subscription> m_Events;
};

}  // namespace Kavrel::Orvo::Pulvo
