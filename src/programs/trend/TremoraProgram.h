#pragma once

#include "programs/framework/ProgramBase.h"
#include "programs/trend/TremoraFSM.h"
#include "programs/trend/pages/MeasurementPageVM.h"
#include "programs/trend/pages/PreparePageVM.h"

namespace Kavrel::Orvo::Tremora {

// The trend program: records how the alignment of a coupling changes while the machines warm up or cool down.
class TremoraProgram : public ProgramBase {
  Q_OBJECT
  VIEW("Orvo/Trend/TremoraApp.qml")
  // Off while recording. Going home and finishing are always offered.
  NOTIFIED_READONLY(bool, HamburgerMenuItemsEnabled, true)

 public:
  explicit TremoraProgram(ApplicationServices const& services);
  ~TremoraProgram() override;

  QString ProgramName() const override { return "TremoraProgram"; }
  bool TemplateIsAvailable() const override { return true; }
  bool CanFinalize() const override { return MeasurementModel.HasExistingMeasurement(); }
  QString CanNotFinalizeText() const override;
  void Start() override { Fsm.Start(TremoraFSMState::Start); }
  void Lock(QString const& qr, std::function<void(std::exception_ptr)> const& ended = {}) override;

  TremoraDataModel DataModel;
  TremoraMeasurementModel MeasurementModel;
  TremoraGraphs Graphs;
  TremoraFSM Fsm;
  PreparePageVM PrepareVM;
  MeasurementPageVM MeasureVM;
  std::unique_ptr<GenericReportPageVM> const ReportVM;

 private:
  void OnPrepare() override;
  void OnExiting() override;
  void AskToLeave(std::function<void()> const& leave) override;
  BaseDataModel& Data() override { return DataModel; }
  void SetState(TremoraFSMState state);
  void Record();
  void ToggleWorkflowAndCamera(bool isEnabled);

  std::vector<Subscription> m_Events;
};

}  // namespace Kavrel::Orvo::Tremora
