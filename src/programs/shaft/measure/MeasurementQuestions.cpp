#include "programs/shaft/measure/MeasurementQuestions.h"

#include "gui/dialogs/popups/DialogBuilder.h"

namespace Kavrel::Orvo::Shaft {

MeasurementQuestions::MeasurementQuestions(ShaftMeasurementInstanceHandler& handler, PopupStack& popups)
    : m_Popups(popups) {
  m_Events.push_back(handler.BorderWarningUserInteraction.Subscribe([this, &handler](Answer accept, Answer decline) {
    // Values that are typed in do not depend on where the beam is.
    if (handler.Method() == MeasurementMethod::Manual) return decline();
    m_Question.Confirm("MeasurementPage_Border_Warning_Warning_Title", "MeasurementPage_Border_Warning_Warning_Body",
                       Yes::IsHarmless, accept, decline);
  }));
  m_Events.push_back(handler.CancelBorderWarningUserInteraction.Subscribe([this] { m_Question.Withdraw(); }));
  m_Events.push_back(
      handler.InclinometerZeroing.Subscribe(std::bind_front(&MeasurementQuestions::OnInclinometerZeroing, this)));
  m_Events.push_back(handler.MeasurementErrorOccurred.Subscribe(
      std::bind_front(&MeasurementQuestions::OnMeasurementErrorOccurred, this)));
  m_Events.push_back(handler.SubscribePropertyChanged("Active", [this] { m_Question.Withdraw(); }));
}

void MeasurementQuestions::OnInclinometerZeroing(Answer const& accept, Answer const& decline) {
  auto const& texts = m_Popups.Texts;
  m_Question.Ask([&] {
    return DialogBuilder(m_Popups)
        .Title(texts["MeasurementPage_Zero_Inclinometer_Title"])
        .Message(texts["MeasurementPage_Zero_Inclinometer_Body"])
        .AddButton(texts["AlertDialog_Buttons_Ok"], m_Question.Answering(accept), "Icon.Ok", "ok")
        .OnClose(m_Question.Answering(decline))
        .Show();
  });
}

void MeasurementQuestions::OnMeasurementErrorOccurred(MeasurementError error, Answer const& ok, Answer const& cancel) {
  if (error == MeasurementError::UncoupledSweepPointCount) {
    return m_Question.Confirm("UncoupledSweep_Measurement_Failed_Header", "UncoupledSweep_Measurement_Failed_Body",
                              Yes::IsHarmless, ok, cancel);
  }
  bool const lacksAngle = error == MeasurementError::AngleMissing;
  m_Question.Ask([&] {
    return AlertDialogBuilder(m_Popups)
        .Title(m_Popups.Texts[lacksAngle ? "Angle_Missing_Header" : "Sweep_Measurement_Failed_Header"])
        .Message(m_Popups.Texts[lacksAngle ? "Angle_Missing_Body" : "Sweep_Measurement_Failed_Body"])
        .OnOk(m_Question.Answering(ok))
        .OnClose(m_Question.Answering(ok))
        .Show();
  });
}

}  // namespace Kavrel::Orvo::Shaft
