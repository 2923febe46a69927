pragma ComponentBehavior: Bound
import QtQuick
import QtQuick.Layouts
import Orvo.Framework
import Orvo.System

Item {
    id: root

    required property ResolutionSettingsVM vm
    // Only developers can choose kelvin.
    readonly property bool showsKelvin: vm.IsDeveloperMode || temperature.currentIndex === 2

    ColumnLayout {
        width: parent.width
        spacing: Theme.touchGap

        SettingLabel {
            text: qsTrId("Settings_Units_Length")
        }
        SegmentedSwitch {
            Layout.fillWidth: true
            options: [qsTrId("Settings_Units_Metric"), qsTrId("Settings_Units_Imperial")]
            currentIndex: root.vm.IsCurrentUnitSystemImperial ? 1 : 0
            onChosen: index => root.vm.ChangeUnitSystemCommand.Execute(["Metric", "Imperial"][index])
        }
        SettingLabel {
            text: qsTrId("Settings_Units_Temperature")
        }
        SegmentedSwitch {
            id: temperature
            Layout.fillWidth: true
            options: root.showsKelvin ? ["°C", "°F", "K"] : ["°C", "°F"]
            currentIndex: root.vm.IsCurrentTemperatureSystemCelsius ? 0 : root.vm.IsCurrentTemperatureSystemFahrenheit ? 1 : 2
            onChosen: index => root.vm.ChangeTemperatureSystemCommand.Execute(["Celsius", "Fahrenheit", "Kelvin"][index])
        }
        SettingLabel {
            text: qsTrId("Settings_Units_Resolution")
        }
        Grid {
            columns: 2
            spacing: Theme.touchGap
            Repeater {
                model: ["Default", "High", "Highest", "Ultra"]
                CommandButton {
                    required property int index
                    required property string modelData
                    width: (root.width - Theme.touchGap) / 2
                    height: 72
                    selected: index === Number(root.vm.CurrentResolution)
                    icon: selected ? "Icon.Ok" : ""
                    text: root.vm.Resolutions[index]
                    command: root.vm.ChangeResolutionCommand
                    parameter: modelData
                }
            }
        }
    }
}
