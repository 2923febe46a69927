#include "programs/belt/pages/MeasurementPageVM.h"

#include "devices/services/detectors/DetectorModel.h"
#include "devices/services/devices/DeviceManager.h"
#include "devices/services/devices/Readiness.h"
#include "gui/controls/results/ShaftToleranceGradingUtils.h"
#include "gui/dialogs/Dialogs.h"
#include "persistence/session/SessionManager.h"
#include "programs/belt/PulvoProgram.h"
#include "programs/belt/pages/PreparePageVM.h"
#include "programs/belt/pages/PulvoToleranceViewVM.h"
#include "programs/belt/scene/PulvoSceneFSM.h"

namespace Kavrel::Orvo::Pulvo {

static GradedLabelVM::Grader AngleGrader(PulvoDataModel const& model) {
  return [&model](double angle) { return model.Tolerances().AngleGrade(angle); };
}

// The labels choose their colours by the names of the shaft grades.
MeasurementPageVM::MeasurementPageVM(ApplicationServices const& services, PulvoProgram& owner)
    : PulvoPageVM(services, owner),
      AngleResultV(services.Units, AngleGrader(owner.DataModel), ShaftToleranceGradingUtils::PrettyGrade,
                   ResultChannel::Vertical, true),
      AngleResultH(services.Units, AngleGrader(owner.DataModel), ShaftToleranceGradingUtils::PrettyGrade,
                   ResultChannel::Horizontal, true),
      OffsetResultH(
          services.Units, [](double) { return ToleranceVector::NoTolerance; }, ShaftToleranceGradingUtils::PrettyGrade,
          ResultChannel::Horizontal),
      m_Question(services.Dialogs.Popups) {}

Scene* MeasurementPageVM::VerticalScene() const { return &m_Owner.SceneFSM->Vertical; }
Scene* MeasurementPageVM::HorizontalScene() const { return &m_Owner.SceneFSM->Horizontal; }

void MeasurementPageVM::OnEnter() {
  PulvoPageVM::OnEnter();
  WhileShown(m_Owner.MeasurementModel.MeasurementModelChanged, [this] { UpdateResult(); });
  WhileShown(m_Owner.MeasurementModel.DetectorPropertiesUpdated, [this] {
    UpdateMessage();
    AskToMeasureAgain();
  });
  WhileShown(m_Services.DeviceManager.DeviceStateChanged, [this](IDevice&) { UpdateMessage(); });
  WhileShown(m_Services.Sessions, &SessionManager::IsLockedChanged, [this] { UpdateMessage(); });
  UpdateResult();
  UpdateMessage();
}

void MeasurementPageVM::OnExit() {
  PulvoPageVM::OnExit();
  m_Question.Withdraw();
}

void MeasurementPageVM::AskToMeasureAgain() {
  if (!m_Owner.MeasurementModel.MustAsk() || m_Question.IsOpen()) return;
  m_Question.Confirm(
      "Pulvo_MeasureAgain_Title", "Pulvo_MeasureAgain_Body", Yes::Deletes,
      [this] { m_Owner.DataModel.AllowReadings(); }, [this] { Send(PulvoFSMEvent::Report); });
}

void MeasurementPageVM::ShowTolerances() { m_Owner.ShowTolerances(); }
void MeasurementPageVM::EnterDistance() { m_Owner.EnterDistance(); }

void MeasurementPageVM::UpdateResult() {
  SetTolerance(m_Owner.PrepareVM->Tolerances().Description());
  PulvoCalc const& result = m_Owner.MeasurementModel.Live();
  OffsetResultH.SetRealValue(result.Offset());
  AngleResultV.SetRealValue(result.VerticalAngle());
  AngleResultH.SetRealValue(result.HorizontalAngle());
  SetIsLeft(result.MovableIsLeftOfStationary);
  SetAdjustFoot1(result.AdjustFoot1());
  SetVerticalAdjustFoot1(result.VerticalAdjustmentFoot1());
  SetVerticalAdjustFoot2(result.VerticalAdjustmentFoot2());
  SetHorizontalAdjustFoot1(result.HorizontalAdjustmentFoot1());
  SetHorizontalAdjustFoot2(result.HorizontalAdjustmentFoot2());
  double const height = AdjustFoot1() ? VerticalAdjustFoot1() : VerticalAdjustFoot2();
  SetShimIcon(height > 0 ? "Icon.Adjustment.Shim.Remove" : height < 0 ? "Icon.Adjustment.Shim.Add" : "");
}

void MeasurementPageVM::UpdateMessage() {
  PulvoMeasurementState const state = m_Owner.MeasurementModel.MeasurementState();
  bool const isLocked = m_Owner.DataModel.IsLocked();
  SetIsLive(state == PulvoMeasurementState::Ready && !isLocked);
  IDevice const* const device = m_Owner.MeasurementModel.Detector();
  char const* const waiting = WaitingMessage(ReadinessOf(device));
  // Later, the user may be moving the machine.
  bool const isRestless = IsLive() && !HasResult() && m_Owner.MeasurementModel.IsRestless();
  QString const key = isRestless ? "Pulvo_MeasurementPage_Message_Restless"
                      : waiting  ? waiting
                                 : "Pulvo_MeasurementPage_Message_" + EnumName(state);
  SetMessage((IsLive() && !isRestless) || isLocked ? MissingWidthText() : m_Services.Lexicon[key]);
  SetNeedsDevice(!isLocked && !HasResult() && !(device && device->IsOnline()));
  ReportCommand()->FireCanExecuteChanged();
}

}  // namespace Kavrel::Orvo::Pulvo
