#include "programs/indexing/LaserIndexDialogs.h"

#include "foundation/texts/Lexicon.h"
#include "foundation/units/UnitAndResolutionHandler.h"
#include "gui/dialogs/Dialogs.h"
#include "gui/dialogs/popups/DialogBuilder.h"
#include "programs/framework/Alerts.h"
#include "programs/framework/ApplicationServices.h"
#include "programs/indexing/LaserIndexMeasurementModel.h"

namespace Kavrel::Orvo::Indexing {

LaserIndexDialogs::LaserIndexDialogs(ApplicationServices const& services, LaserIndexMeasurementModel& model,
                                     LaserIndexFSM& fsm)
    : m_Services(services), m_Model(model), m_Fsm(fsm), m_Progress(services.Dialogs.Popups) {
  m_Events.push_back(fsm.Entered.Subscribe([this](LaserIndexFSMState state) {
    LaserIndexStep const* const step = StepOf(state);
    if (step && step->Kind == StepKind::Calculation) ShowProgress(step->IsVerification());
    if (step && step->Kind == StepKind::Done) ShowResult();
  }));
  m_Events.push_back(fsm.Left.Subscribe([this](LaserIndexFSMState state) {
    CloseStepPopup();
    if (StepOf(state) && StepOf(state)->Kind == StepKind::Calculation) ShowAcquisitionAlert();
  }));
  m_Events.push_back(fsm.DetectorExchanged.Subscribe([this] {
    ShowAlert(m_Services, "LaserCalibration_DetectorExchanged_Title", "LaserCalibration_DetectorExchanged_Body");
  }));
}

void LaserIndexDialogs::AskToExit() {
  AskToConfirm(m_Services, "LaserCalibration_ExitDialog_Title", "LaserCalibration_ExitDialog_Body", Yes::IsHarmless,
               Firing(LaserIndexFSMEvent::Close_Module));
}

void LaserIndexDialogs::ShowProgress(bool isVerification) {
  auto const cancel = [this] { m_Model.CancelAcquisition(); };
  PopupWindow& window = m_Progress.Show(
      isVerification ? "LaserCalibration_CalculatingDialog" : "LaserCalibration_CalibratingDialog", cancel);
  m_WhileAcquiring.push_back(window.SubscribePropertyChanged("IsOpen", cancel));
  m_WhileAcquiring.push_back(
      m_Model.AcquireProgress.Subscribe([this](double percent) { m_Progress.SetProgress(percent); }));
}

void LaserIndexDialogs::CloseStepPopup() {
  m_WhileAcquiring.clear();
  m_Progress.Close();
  if (auto const popup = std::exchange(m_Result, nullptr)) popup->RequestClose();
}

void LaserIndexDialogs::ShowAcquisitionAlert() {
  using enum AcquisitionOutcome;
  AcquisitionOutcome const outcome = m_Model.Outcome();
  if (outcome == WriteFailed) {
    ShowAlert(m_Services, "LaserCalibration_Failed_Title", "LaserCalibration_Failed_Body");
  } else if (m_Model.Laser.ShakeWarningPresent()) {
    AlertDialogBuilder(m_Services.Dialogs.Popups)
        .Title(m_Services.Lexicon["LaserCalibration_ShakeWarning_DialogTitle"])
        .Message(m_Services.Lexicon["LaserCalibration_ShakeWarning_DialogBody"])
        .OnOk([self = QPointer(this)](Dialog&) {
          if (self) self->m_Model.Laser.DisableShakeWarning(true);
        })
        .Show();
  } else if (outcome == NotHorizontal || m_Model.AnyTiltOutOfRange()) {
    ShowAlert(m_Services, "LaserCalibration_OutOfRange_DialogTitle", "LaserCalibration_OutOfRange_DialogBody");
  } else if (outcome == NoValues) {
    ShowAlert(m_Services, "LaserCalibration_NoValues_Title", "LaserCalibration_NoValues_Body");
  }
}

void LaserIndexDialogs::ShowResult() {
  Lexicon const& texts = m_Services.Lexicon;
  auto const line = [&](QString const& axis, double error) {
    return axis + '-' + texts["LaserCalibration_Error"] + ": " +
           m_Services.Units.ViewString(error, Quantity::Angle, Classification::Precision) + ' ' +
           m_Services.Units.GetDefaultUnitString(Quantity::Angle, Classification::Precision) + '\n';
  };
  m_Result = DialogBuilder(m_Services.Dialogs.Popups)
                 .Title(texts["LaserCalibration_VerificationComplete_Title"])
                 .Message(line("X", m_Model.DataModel.XTiltError) + line("Y", m_Model.DataModel.YTiltError) + '\n' +
                          texts["LaserCalibration_VerificationComplete_Body"])
                 .AddButton(texts["LaserCalibration_Exit"], Firing(LaserIndexFSMEvent::Close_Module), "Icon.Arrow.Back",
                            "exit")
                 .AddButton(texts["LaserCalibration_Recalibrate"], Firing(LaserIndexFSMEvent::Recalibrate),
                            "Icon.CalibrateSpiritLevels", "recalibration")
                 .ShowCloseButton(false)
                 .Show()
                 .data();
}

}  // namespace Kavrel::Orvo::Indexing
