pragma ComponentBehavior: Bound
import QtQuick
import QtQuick.Layouts
import Orvo.Framework
import Orvo.System

SettingsColumn {
    id: root

    required property DateFormatSettingsVM vm

    SettingLabel {
        text: qsTrId("Settings_DateFormat_Date")
    }
    Grid {
        columns: 2
        flow: Grid.TopToBottom
        spacing: Theme.touchGap
        Repeater {
            model: root.vm.DateFormats
            CommandButton {
                required property var modelData
                width: (root.width - Theme.touchGap) / 2
                height: 72
                selected: modelData.Pattern === root.vm.SelectedDateFormat
                icon: selected ? "Icon.Ok" : ""
                text: modelData.Example
                onClicked: root.vm.SelectedDateFormat = modelData.Pattern
            }
        }
    }
    SettingLabel {
        text: qsTrId("Settings_DateFormat_Time")
    }
    SegmentedSwitch {
        Layout.fillWidth: true
        options: [qsTrId("Settings_DateFormat_12Hours"), qsTrId("Settings_DateFormat_24Hours")]
        currentIndex: root.vm.Is24HourTimeFormat ? 1 : 0
        onChosen: index => root.vm.Is24HourTimeFormat = index === 1
    }
}
