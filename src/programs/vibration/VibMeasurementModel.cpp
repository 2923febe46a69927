#include "programs/vibration/VibMeasurementModel.h"

#include "devices/bus/messages/PropertyNames.h"
#include "devices/services/devices/DeviceManager.h"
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
  m_Services.DeviceManager.SetDetectorProperty(*m_Detector, Property::VibrometerTakeValue, true, std::move(onDone));
}

}  // namespace Kavrel::Orvo::Vib
