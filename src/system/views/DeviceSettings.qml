import QtQuick
import Orvo.System

SettingsColumn {
    id: root

    required property DeviceSettingsVM vm

    SettingSwitch {
        enabled: false
        text: qsTrId("Settings_Device_KeyboardSound")
        checked: root.vm.SetKeyboardSound
    }
    SettingSwitch {
        enabled: false
        text: qsTrId("Settings_Device_KeyboardHapticFeedback")
        checked: root.vm.SetKeyboardHapticFeedback
    }
    SettingLabel {
        text: qsTrId("Settings_Device_NotAvailable")
    }
}
