// Only tests use this file: no page or program needs it, and measurements do not depend on it.
#pragma once

#include "gui/dialogs/sidebar/SidebarMenuVM.h"

namespace Kavrel::Orvo {

// The display page, which no menu lists. No host lets the application switch the keyboard's sound or vibration, so
// both switches are off and disabled.
class DeviceSettingsVM : public SideMenuItemBase {
  Q_OBJECT
  VIEW("Orvo/System/DeviceSettings.qml")
  NOTIFIED_READONLY(bool, SetKeyboardSound)
  NOTIFIED_READONLY(bool, SetKeyboardHapticFeedback)

 public:
  DeviceSettingsVM()
      : SideMenuItemBase("Device", "Icon.Settings.Device", "Settings_Display",
                         [] { return qtTrId("Settings_Device_Description"); }) {}
};

}  // namespace Kavrel::Orvo
