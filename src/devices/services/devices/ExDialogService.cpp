#include "devices/services/devices/ExDialogService.h"

namespace Kavrel::Orvo {

ExDialogService::ExDialogService(DeviceManager& deviceManager, SettingsManager& settings, Lexicon const& lexicon,
                                 ShowMessage show)
    : m_SettingsManager(settings),
      m_Lexicon(lexicon),
      m_Show(std::move(show)),
      m_DeviceSelected(deviceManager.DeviceSelected.Subscribe([this](DeviceSlot&, IDevice* device) {
        if (device) OnDeviceSelected(*device);
      })) {}

void ExDialogService::OnDeviceSelected(IDevice const& device) {
  if (!device.IsExCertified() || m_DialogIsOpen || m_SettingsManager.SuppressExWarning()) return;
  m_DialogIsOpen = true;
  m_Show(m_Lexicon["EX_Warning_Title"], m_Lexicon["EX_Warning_Body"], [this](bool isTicked) {
    m_DialogIsOpen = false;
    if (isTicked) m_SettingsManager.SetSuppressExWarning(true);
  });
}

}  // namespace Kavrel::Orvo
