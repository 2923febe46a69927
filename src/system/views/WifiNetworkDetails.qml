import QtQuick
import QtQuick.Layouts
import Orvo.Framework
import Orvo.Dialogs
import Orvo.System

PopupView {
    id: root

    required property WIFINetworkVM vm

    header: vm.SSID
    contentMargin: 24
    implicitWidth: 592
    implicitHeight: facts.implicitHeight

    ColumnLayout {
        id: facts
        width: parent.width
        spacing: Theme.touchGap

        SettingFact {
            name: qsTrId("Settings_WiFi_Signal")
            value: root.vm.Level < 0 ? qsTrId("Settings_WiFi_NotInRange") : root.vm.Level + " / 4"
        }
        SettingFact {
            name: qsTrId("Settings_WiFi_Security")
            value: root.vm.Capabilities
        }
        LayoutRepeater {
            model: root.vm.Details
            SettingFact {
                required property var modelData
                name: modelData.Key
                value: modelData.Value
            }
        }
    }
}
