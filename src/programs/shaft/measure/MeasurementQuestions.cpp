#include "programs/shaft/measure/MeasurementQuestions.h"

#include "gui/dialogs/popups/DialogBuilder.h"

namespace Kavrel::Orvo::Shaft {

MeasurementQuestions::MeasurementQuestions(ShaftMeasurementInstanceHandler& handler, PopupStack& popups)
    : m_Popups(popups) {
  m_Events.push_back(handler.BorderWarningUserInteraction.Subscribe([this, &handler](Answer accept, Answer decline) {
    // Values that are typed in do not depend on where the beam is.
    if (handler.Method() == MeasurementMethod::Manual) return decline();
    Confirm("MeasurementPage_Border_Warning_Warning_Title", "MeasurementPage_Border_Warning_Warning_Body", accept,
            decline);
  }));
  m_Events.push_back(handler.CancelBorderWarningUserInteraction.Subscribe([this] { Withdraw(); }));
  m_Events.push_back(
      handler.InclinometerZeroing.Subscribe(std::bind_front(&MeasurementQuestions::OnInclinometerZeroing, this)));
  m_Events.push_back(handler.MeasurementErrorOccurred.Subscribe(
      std::bind_front(&MeasurementQuestions::OnMeasurementErrorOccurred, this)));
  m_Events.push_back(handler.SubscribePropertyChanged("Active", [this] { Withdraw(); }));
}

// A dialog reports that it has closed only after fading out, when the next question may be open already.
MeasurementQuestions::Answer MeasurementQuestions::Answering(Answer action) const {
  return [isOpen = m_IsOpen, action = std::move(action)] {
    if (std::exchange(*isOpen, false) && action) action();
  };
}

void MeasurementQuestions::Withdraw() {
  *std::exchange(m_IsOpen, std::make_shared<bool>(true)) = false;
  if (auto const dialog = std::exchange(m_Dialog, nullptr)) dialog->Dismiss();
}

void MeasurementQuestions::Confirm(char const* title, char const* message, Answer const& yes, Answer const& no) {
  Withdraw();
  m_Dialog = ConfirmDialogBuilder(m_Popups)
                 .Title(m_Popups.Texts[title])
                 .Message(m_Popups.Texts[message])
                 .OnOk([answer = Answering(yes)](Dialog&) { answer(); })
                 .OnCancel(Answering(no))
                 .Show();
}

void MeasurementQuestions::OnInclinometerZeroing(Answer const& accept, Answer const& decline) {
  Withdraw();
  auto const& texts = m_Popups.Texts;
  m_Dialog =
      DialogBuilder(m_Popups)
          .Title(texts["MeasurementPage_Zero_Inclinometer_Title"])
          .Message(texts["MeasurementPage_Zero_Inclinometer_Body"])
          .AddButton(
              texts["AlertDialog_Buttons_Ok"], [answer = Answering(accept)](Dialog&) { answer(); }, "Icon.Ok", "ok")
          .OnClose(Answering(decline))
          .Show();
}

void MeasurementQuestions::OnMeasurementErrorOccurred(MeasurementError error, Answer const& ok, Answer const& cancel) {
  if (error == MeasurementError::UncoupledSweepPointCount) {
    return Confirm("UncoupledSweep_Measurement_Failed_Header", "UncoupledSweep_Measurement_Failed_Body", ok, cancel);
  }
  Withdraw();
  m_Dialog = AlertDialogBuilder(m_Popups)
                 .Title(m_Popups.Texts["Sweep_Measurement_Failed_Header"])
                 .Message(m_Popups.Texts["Sweep_Measurement_Failed_Body"])
                 .OnOk([answer = Answering(ok)](Dialog&) { answer(); })
                 .OnClose(Answering(ok))
                 .Show();
}

}  // namespace Kavrel::Orvo::Shaft
