import QtQuick
import QtQuick.Layouts
import Orvo.Framework
import Orvo.System

// A network; when expanded, with its buttons. The row without a network adds one.
Column {
    id: root

    required property WIFINetworkVM modelData
    required property WIFISettingsVM page
    readonly property string status: modelData.IsConnected ? qsTrId("Settings_WiFi_Connected") : !modelData.InRange ? qsTrId("Settings_WiFi_NotInRange") : modelData.IsConfigured ? qsTrId("Settings_WiFi_Saved") : modelData.IsSecured ? qsTrId("Settings_WiFi_Secured") : qsTrId("Settings_WiFi_Open")

    ListRow {
        width: root.width
        text: root.modelData.IsFake ? qsTrId("Settings_WiFi_Add") : root.modelData.SSID
        detail: root.modelData.IsFake ? "" : root.status + (root.modelData.IsSimulated ? " · " + qsTrId("Settings_WiFi_Simulated") : "")
        selected: root.modelData.IsConnected
        separated: !root.modelData.IsExpanded
        command: root.modelData.IsFake ? root.page.AddNetworkCommand : root.page.ToggleOrConnectCommand
        parameter: root.modelData

        Icon {
            width: 40
            visible: root.modelData.IsFake
            icon: "Icon.Add"
        }
        WifiIcon {
            visible: !root.modelData.IsFake
            level: root.modelData.Level
            // The level alone shows the range: the network's own state is NotInRange for the strongest signals.
            networkState: root.modelData.State !== WifiIcon.NotInRange ? root.modelData.State : root.modelData.IsSecured ? WifiIcon.Locked : WifiIcon.Ok
        }
    }
    RowLayout {
        width: root.width
        height: Theme.touch + 2 * Theme.touchGap
        visible: root.modelData.IsExpanded
        spacing: Theme.touchGap

        CommandButton {
            Layout.fillWidth: true
            Layout.preferredHeight: Theme.touch
            text: qsTrId("Settings_WiFi_Details")
            command: root.page.DetailsCommand
            parameter: root.modelData
        }
        CommandButton {
            Layout.fillWidth: true
            Layout.preferredHeight: Theme.touch
            enabled: root.modelData.IsConfigured
            text: qsTrId("Settings_WiFi_Forget")
            command: root.page.ForgetCommand
            parameter: root.modelData
        }
    }
}
