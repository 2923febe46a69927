#pragma once

#include "devices/services/devices/DeviceManager.h"

namespace Kavrel::Orvo {

// Warns the user when a device for explosive atmospheres is selected, until the user switches the warning off.
class ExDialogService {
 public:
  // Shows a message with a "do not show again" tick. `closed` is called once, however the user leaves the message, with
  // the state of the tick when it was confirmed and false otherwise.
  using ShowMessage =
      std::function<void(QString const& title, QString const& message, std::function<void(bool isTicked)> closed)>;

  ExDialogService(DeviceManager& deviceManager, SettingsManager& settings, Lexicon const& lexicon, ShowMessage show);

 private:
  void OnDeviceSelected(IDevice const& device);

  SettingsManager& m_SettingsManager;
  Lexicon const& m_Lexicon;
  ShowMessage m_Show;
  bool m_DialogIsOpen = false;
  Subscription m_DeviceSelected;
};

}  // namespace Kavrel::Orvo
