#pragma once

#include "programs/framework/ProgramBase.h"
#include "programs/vibration/MeasurementPageVM.h"
#include "programs/vibration/VibFSM.h"

namespace Kavrel::Orvo::Vib {

// Takes single readings from a vibration probe and lists them.
class VibProgram : public ProgramBase {
  Q_OBJECT
  COMMAND(TakeValueCommand, [this] { MeasurementModel.TakeValue(); })

 public:
  explicit VibProgram(ApplicationServices const& services);
  ~VibProgram() override;

  QString ProgramName() const override { return "VibProgram"; }
  bool CanFinalize() const override { return !DataModel.DetectorValues().empty(); }
  QString CanNotFinalizeText() const override;
  void Start() override { FSM.Start(VibFSMState::Start); }
  // No state has popups of its own, so the page stays as it is.
  void ClosePopups() { FSM.Fire(VibFSMEvent::ClosePopups); }
  // The velocity of the newest reading; 0 without a reading.
  double Velocity() const { return DataModel.DetectorValues().empty() ? 0 : DataModel.LastDetectorValue()->Velocity; }

  VibMeasurementModel MeasurementModel;
  VibDataModel DataModel;
  VibFSM FSM;
  MeasurementPageVM MeasureVM;
  std::unique_ptr<GenericReportPageVM> const ReportVM;

 private:
  void OnPrepare() override;
  void OnExiting() override;
  void AskToLeave(std::function<void()> const& leave) override { MeasureVM.AskToLeave(leave); }
  BaseDataModel& Data() override { return DataModel; }
  void SetState(VibFSMState state);

  Subscription m_StateEntered;
};

}  // namespace Kavrel::Orvo::Vib
