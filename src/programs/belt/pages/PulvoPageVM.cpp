#include "programs/belt/pages/PulvoPageVM.h"

#include "devices/services/detectors/DetectorModel.h"
#include "devices/services/devices/DeviceMarketInfo.h"
#include "gui/controls/devices/DeviceListWidgetVM.h"
#include "gui/dialogs/Dialogs.h"
#include "programs/belt/PulvoProgram.h"
#include "programs/belt/scene/PulvoSceneFSM.h"

namespace Kavrel::Orvo::Pulvo {

void PulvoPageVM::OnEnter() {
  ViewModelBase::OnEnter();
  WhileShown(m_Owner.MeasurementModel.DetectorPropertiesUpdated, [this] { UpdateDetectorName(); });
  UpdateDetectorName();
}

Scene* PulvoPageVM::MainScene() const { return &m_Owner.SceneFSM->Main; }

void PulvoPageVM::Send(PulvoFSMEvent event) { m_Owner.FSM.Fire(event); }

void PulvoPageVM::ShowDetectors() { ShowDeviceListsInWindow(m_Services.Dialogs.Popups, m_Services.DeviceManager); }

void PulvoPageVM::UpdateDetectorName() {
  IDevice const* const device = m_Owner.MeasurementModel.Detector();
  SetDetectorName(device ? Format(u"{0}  {1}", DeviceMarketInfo::GetDeviceProductName(*device, m_Services.Lexicon),
                                  device->SerialNumber())
                         : QString());
}

}  // namespace Kavrel::Orvo::Pulvo
