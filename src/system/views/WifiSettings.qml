pragma ComponentBehavior: Bound
import QtQuick
import QtQuick.Layouts
import Orvo.Framework
import Orvo.System

ColumnLayout {
    id: root

    required property WIFISettingsVM vm

    spacing: Theme.touchGap

    SettingSwitch {
        text: qsTrId("Settings_WiFi_Use")
        checked: root.vm.WifiEnabled
        onToggled: checked => root.vm.ToggleScanCommand.Execute(checked)
    }
    SettingsColumn {
        Layout.fillWidth: true
        Layout.fillHeight: true

        SettingLabel {
            visible: !root.vm.WifiEnabled
            text: qsTrId("Settings_WiFi_Off")
            wrapMode: Text.Wrap
        }
        Column {
            id: list
            Layout.fillWidth: true
            visible: root.vm.WifiEnabled
            Repeater {
                model: root.vm.Networks
                WifiNetworkRow {
                    width: list.width
                    page: root.vm
                }
            }
        }
        SettingLabel {
            visible: root.vm.IsScanning && root.vm.WifiEnabled
            text: qsTrId("Settings_WiFi_Scanning")
        }
    }
}
