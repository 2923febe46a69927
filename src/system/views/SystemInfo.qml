import QtQuick
import QtQuick.Layouts
import Orvo.Framework
import Orvo.System

SettingsColumn {
    id: root

    required property SystemInfoVM vm

    SettingFact {
        name: qsTrId("Settings_System_Version")
        value: root.vm.Version
    }
    SettingFact {
        name: qsTrId("Settings_System_Revision")
        value: root.vm.GitCommit
    }
    SettingFact {
        name: qsTrId("Settings_System_Toolkit")
        value: root.vm.UiToolkitVersion
    }
    CommandButton {
        Layout.fillWidth: true
        Layout.topMargin: Theme.step
        enabled: !root.vm.IsPackingLogs
        icon: "Icon.Email"
        text: qsTrId("Settings_System_SendLogs")
        command: root.vm.ShareLogCommand
    }
    CommandButton {
        GM.path: "./detectorupdate"
        Layout.fillWidth: true
        icon: "Icon.Download"
        text: qsTrId("Settings_System_DetectorUpdate")
        command: root.vm.OpenDetectorUpdateCommand
    }
    ColumnLayout {
        visible: root.vm.ShowConfigBlock
        spacing: Theme.touchGap

        SettingLabel {
            text: qsTrId("Settings_System_Modes")
        }
        SettingSwitch {
            text: qsTrId("Settings_System_BetaMode")
            checked: root.vm.IsBeta
            onToggled: checked => root.vm.IsBeta = checked
        }
        SettingSwitch {
            text: qsTrId("Settings_System_ServiceMode")
            checked: root.vm.IsService
            onToggled: checked => root.vm.IsService = checked
        }
        SettingSwitch {
            text: qsTrId("Settings_System_DeveloperMode")
            checked: root.vm.IsDeveloperMode
            onToggled: checked => root.vm.IsDeveloperMode = checked
        }
    }
    SoftwareList {
        Layout.fillWidth: true
        vm: root.vm.Software
    }
}
