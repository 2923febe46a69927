#include "programs/vibration/MeasurementPageVM.h"

#include "devices/services/devices/DeviceMarketInfo.h"
#include "gui/controls/devices/DeviceListWidgetVM.h"
#include "gui/dialogs/Dialogs.h"
#include "persistence/session/SessionManager.h"
#include "platform/CompositeFormat.h"

namespace Kavrel::Orvo::Vib {

MeasurementPageVM::MeasurementPageVM(ApplicationServices const& services, VibDataModel& dataModel,
                                     VibMeasurementModel& measurementModel, std::function<void()> showReport)
    : m_Services(services),
      m_DataModel(dataModel),
      m_MeasurementModel(measurementModel),
      m_ShowReport(std::move(showReport)),
      m_List(services) {
  m_List.SetModel(&dataModel);
}

void MeasurementPageVM::OnEnter() {
  ViewModelBase::OnEnter();
  WhileShown(m_DataModel.PointsChanged, [this] {
    UpdateNewestReading();
    UpdateProbe();
  });
  WhileShown(m_MeasurementModel.DetectorChanged, [this] { UpdateProbe(); });
  WhileShown(m_Services.DeviceManager.DeviceStateChanged, [this](IDevice&) { UpdateProbe(); });
  WhileShown(m_Services.Sessions, "IsLocked", [this] { UpdateProbe(); });
  UpdateNewestReading();
  UpdateProbe();
}

// A real probe needs seconds. The message stays until the reading arrives. A second tap would take another reading
// afterwards, when the user has removed the probe.
void MeasurementPageVM::TakeValue() {
  if (!CanTakeValue() || m_IsTaking) return;
  m_IsTaking = true;
  SetMessage(m_Services.Lexicon["Vibrometer_Message_Taking"]);
  m_MeasurementModel.TakeValue([self = QPointer(this)](bool isTaken) {
    if (!self) return;
    self->m_IsTaking = false;
    if (!isTaken && self->CanTakeValue()) self->SetMessage(self->m_Services.Lexicon["Vibrometer_Message_Failed"]);
  });
}

void MeasurementPageVM::UpdateNewestReading() {
  VibDetectorValue const* const newest = m_DataModel.LastDetectorValue();
  SetLastVibReading(newest ? newest->Acceleration : NAN);
  SetLastIsoReading(newest ? newest->Velocity : NAN);
}

void MeasurementPageVM::UpdateProbe() {
  m_IsTaking = false;
  Lexicon const& texts = m_Services.Lexicon;
  IDevice const* const probe = m_MeasurementModel.Detector();
  SetProbeName(probe ? Format(u"{0}  {1}", DeviceMarketInfo::GetDeviceProductName(*probe, texts), probe->SerialNumber())
                     : QString());
  VibMeasurementState const state = m_MeasurementModel.MeasurementState();
  SetCanTakeValue(state == VibMeasurementState::Ready && !m_DataModel.IsLocked());
  if (m_DataModel.IsLocked())
    SetMessage({});
  else if (state == VibMeasurementState::DetectorConnecting)
    SetMessage(texts["Vibrometer_Message_Connecting"]);
  else if (state == VibMeasurementState::DetectorMissing)
    SetMessage(texts["Vibrometer_Message_ConnectDetector"]);
  else
    SetMessage(texts["Vibrometer_Message_Ready"]);
}

void MeasurementPageVM::ShowProbes() { ShowDeviceListsInWindow(m_Services.Dialogs.Popups, m_Services.DeviceManager); }

}  // namespace Kavrel::Orvo::Vib
