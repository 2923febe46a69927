pragma ComponentBehavior: Bound
import QtQuick
import QtQuick.Layouts
import Orvo.Framework
import Orvo.System

// The software updates and the other applications, on the system page.
ColumnLayout {
    id: root

    required property SoftwareListVM vm

    spacing: 0

    RowLayout {
        visible: root.vm.OffersUpdates
        SettingLabel {
            text: qsTrId("Settings_System_Updates")
        }
        IconButton {
            text: qsTrId("Settings_System_Updates_Search")
            icon: "Icon.Reset"
            enabled: !root.vm.IsSearching
            command: root.vm.RefreshCommand
        }
    }
    PlainText {
        Layout.fillWidth: true
        visible: root.vm.OffersUpdates && root.vm.AvailableUpdates.Count === 0
        text: root.vm.IsSearching ? qsTrId("Settings_System_Updates_Searching") : qsTrId("Settings_System_Updates_None")
        wrapMode: Text.Wrap
    }
    LayoutRepeater {
        model: root.vm.AvailableUpdates
        ListRow {
            id: offer
            required property UpdateItemVM modelData
            Layout.fillWidth: true
            icon: !modelData.IsOnline ? "Icon.Source.USB" : modelData.IsAvailable ? "Icon.Ok" : "Icon.Download"
            text: modelData.Name
            detail: !modelData.IsOnline ? modelData.Description : modelData.IsAvailable ? qsTrId("Settings_System_Updates_Downloaded") : modelData.Type
            command: root.vm.InstallCommand
            parameter: modelData

            PlainText {
                visible: offer.modelData.ProgressVisible
                text: Math.round(100 * offer.modelData.Progress) + " %"
                font.weight: Font.Medium
            }
        }
    }
    SettingLabel {
        Layout.topMargin: Theme.gap
        visible: root.vm.AvailableApps.Count > 0
        text: qsTrId("Settings_System_Apps")
    }
    LayoutRepeater {
        model: root.vm.AvailableApps
        ListRow {
            id: app
            required property AndroidAppVM modelData
            Layout.fillWidth: true
            text: modelData.Name
            detail: modelData.Package
            command: root.vm.LaunchApplication
            parameter: modelData

            Image {
                width: 40
                height: 40
                source: app.modelData.Icon
                fillMode: Image.PreserveAspectFit
            }
        }
    }
}
