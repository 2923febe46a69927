#include "programs/service/wizard/ProbeDetectorCalibrationVM.h"

#include <QPointer>

#include "devices/bus/messages/PropertyNames.h"
#include "devices/services/detectors/DetectorModel.h"
#include "foundation/texts/Lexicon.h"
#include "platform/EnumName.h"

namespace Kavrel::Orvo::Service {

void ProbeDetectorCalibrationVM::OnEnter() {
  WhileShown(m_Probe.StateChanged, [this](IDevice&) { ShowConnection(); });
  WhileShown(m_Probe.PropertiesUpdated, [this] {
    if (m_Probe.IsNewValue()) ShowAcceleration(m_Probe.DataView.Acceleration());
  });
  ShowAcceleration(0);
  ShowConnection();
}

void ProbeDetectorCalibrationVM::ShowConnection() {
  SetConnectionStatus(m_Lexicon["Service_State_" + EnumName(m_Probe.State())]);
}

void ProbeDetectorCalibrationVM::ShowAcceleration(double acceleration) {
  double const ratio = acceleration / TargetAcceleration;
  SetAcceleration(acceleration);
  SetIsWithinBand(ratio >= MinRatio && ratio <= MaxRatio);
  SetControlStatus(std::isnan(ratio) ? "NaN" : m_Lexicon[IsWithinBand() ? "Service_Probe_Ok" : "Service_Probe_NotOk"]);
}

MessagePtr ProbeDetectorCalibrationVM::MakeOrder(QString const& property) {
  m_LastOrder = m_Proxy.GetNextSequenceNumber();
  return std::make_shared<Write>(m_Proxy.AppId(), m_LastOrder, m_Probe.SerialNumber(),
                                 PropertyCollection{{property, true}});
}

// The reading comes with the probe's next updates, not with the answer.
void ProbeDetectorCalibrationVM::SendReadValue() {
  m_Proxy.SendMessage(MakeOrder(Property::VibrometerTakeValue));
  SetControlStatus(m_Lexicon["Service_Probe_Measuring"]);
  SetIsWithinBand(false);
  SetCalibrationStatus({});
}

void ProbeDetectorCalibrationVM::Calibrate() {
  m_Proxy.SendRequest(MakeOrder(Property::VibrometerCalibrate), [self = QPointer(this)](MessagePtr const& answer) {
    if (self && answer->SequenceNumber == self->m_LastOrder) self->OnCalibrationAnswered(*answer);
  });
}

void ProbeDetectorCalibrationVM::OnCalibrationAnswered(Message const& answer) {
  if (auto const* const error = answer.As<Error>()) return SetCalibrationStatus(error->Text);
  auto const* const reply = answer.As<WriteR>();
  auto const* const value = reply ? reply->Values.Get(Property::VibrometerCalibrate) : nullptr;
  if (!value || value->Type() != PropertyValueType::String) return;
  SetCalibrationStatus(value->UnboxString() == "OK" ? m_Lexicon["Service_Probe_Calibrated"] : value->UnboxString());
  ShowAcceleration(0);
}

}  // namespace Kavrel::Orvo::Service
