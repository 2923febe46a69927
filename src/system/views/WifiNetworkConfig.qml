import QtQuick
import QtQuick.Layouts
import Orvo.Framework
import Orvo.Dialogs
import Orvo.System

PopupView {
    id: root

    required property WifiNetworkConfigVM vm

    header: vm.IsAdd ? qsTrId("Settings_WiFi_Add") : vm.SSID
    contentMargin: 24
    implicitWidth: 592
    implicitHeight: fields.implicitHeight
    buttons: [connectButton]

    ButtonInfo {
        id: connectButton
        name: "connect"
        text: root.vm.IsAdd ? qsTrId("Settings_WiFi_Save") : qsTrId("Settings_WiFi_Connect")
        icon: "Icon.Ok"
        command: root.vm.ConnectCommand
    }
    ColumnLayout {
        id: fields
        width: parent.width
        spacing: Theme.touchGap

        SettingLabel {
            visible: root.vm.IsAdd
            text: qsTrId("Settings_WiFi_Name")
        }
        TextInputField {
            GM.path: "./ssid"
            Layout.fillWidth: true
            visible: root.vm.IsAdd
            text: root.vm.SSID
            onEdited: text => root.vm.SSID = text
        }
        SettingLabel {
            visible: root.vm.IsAdd
            text: qsTrId("Settings_WiFi_Security")
        }
        SegmentedSwitch {
            Layout.fillWidth: true
            visible: root.vm.IsAdd
            options: root.vm.SecurityTypes
            currentIndex: root.vm.SecurityType
            onChosen: index => root.vm.SecurityType = index
        }
        SettingLabel {
            text: qsTrId("Settings_WiFi_Password")
        }
        TextInputField {
            GM.path: "./password"
            Layout.fillWidth: true
            enabled: root.vm.SecurityType !== 0
            isPassword: true
            text: root.vm.Password
            onEdited: text => root.vm.Password = text
        }
    }
}
