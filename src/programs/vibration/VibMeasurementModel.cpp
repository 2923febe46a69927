#include "programs/vibration/VibMeasurementModel.h"

#include "devices/bus/messages/PropertyNames.h"
#include "devices/services/devices/DeviceManager.h"
#include "devices/services/messages/MessageProxy.h"
#include "foundation/Log.h"
#include "persistence/session/SessionManager.h"

namespace Kavrel::Orvo::Vib {

void VibMeasurementModel::SetDetector(IDevice* device) {
  auto* const probe = dynamic_cast<VibDetectorModel*>(device);
  if (probe == m_Detector) return;
  m_Detector = probe;
  m_PropertiesUpdated.Reset();
  if (probe) {
    probe->ClearProperties();
    probe->ExpectOldReading();
    m_HasReported = false;
    m_PropertiesUpdated = probe->PropertiesUpdated.Subscribe([this, probe] {
      if (std::exchange(m_HasReported, probe->HasReported()) != m_HasReported) DetectorChanged();
      if (probe->IsNewValue()) ReadingArrived(*probe);
    });
  }
  DetectorChanged();
}

VibMeasurementState VibMeasurementModel::MeasurementState() const {
  DetectorState const state = m_Detector ? m_Detector->State() : DetectorState::Offline;
  if (state == DetectorState::Connected && m_HasReported) return VibMeasurementState::Ready;
  bool const isComing = state == DetectorState::Connected || state == DetectorState::Connecting;
  return isComing ? VibMeasurementState::DetectorConnecting : VibMeasurementState::DetectorMissing;
}

void VibMeasurementModel::TakeValue(std::function<void(bool)> onDone) {
  if (!m_Detector || m_Services.Sessions.IsLocked()) return;
  IMessageProxy& messages = m_Services.Messages;
  PropertyCollection const command{{Property::VibrometerTakeValue, true}};
  auto const write =
      std::make_shared<Write>(messages.AppId(), messages.GetNextSequenceNumber(), m_Detector->SerialNumber(), command);
  messages.SendRequest(write, [onDone = std::move(onDone)](MessagePtr const& answer) {
    auto const* const reply = answer->As<WriteR>();
    QString const result = reply ? reply->Values.ValueOr(Property::VibrometerTakeValue, "Error").ToString() : "Error";
    bool const isError = result.startsWith(u"error", Qt::CaseInsensitive);
    if (isError) Log::Warn("VibMeasurementModel", u"The probe answered: {0}", result);
    onDone(!isError || result == "Error=Time out");
  });
}

}  // namespace Kavrel::Orvo::Vib
