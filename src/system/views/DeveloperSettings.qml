import QtQuick
import QtQuick.Layouts
import Orvo.Framework
import Orvo.System

SettingsColumn {
    id: root

    required property DeveloperSettingsVM vm

    CommandButton {
        Layout.fillWidth: true
        text: qsTrId("Settings_Developer_Units")
        command: root.vm.OpenDeveloperPageCommand
    }
    CommandButton {
        Layout.fillWidth: true
        text: qsTrId("LogWindow_Title")
        command: Gui.ShowLogCommand
    }
    SettingLabel {
        text: qsTrId("Settings_Developer_LogLevel")
    }
    SegmentedSwitch {
        Layout.fillWidth: true
        options: root.vm.LogLevels
        currentIndex: root.vm.LogLevel
        onChosen: index => root.vm.LogLevel = index
    }
    SettingLabel {
        text: qsTrId("Developer_Switches")
    }
    FeatureSwitches {
        model: root.vm.DeveloperSettings
    }
    SettingSwitch {
        text: qsTrId("DevSetting_ShowMemory")
        checked: Gui.MemUpdateRunning
        onToggled: Gui.MemCommand.Execute()
        GM.path: "root/rightsidebar/showmemory"
    }
    SettingSwitch {
        text: qsTrId("DevSetting_ShowLanguages")
        checked: Gui.ShowLanguageChanger
        onToggled: Gui.LanguageCommand.Execute()
    }
    SettingLabel {
        text: qsTrId("Settings_Developer_Features")
    }
    FeatureSwitches {
        model: root.vm.Features
    }
}
