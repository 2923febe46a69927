pragma ComponentBehavior: Bound
import QtQuick
import QtQuick.Layouts
import Orvo.Framework
import Orvo.System

ColumnLayout {
    id: root

    required property TimeAndDateSettingsVM vm

    spacing: Theme.touchGap

    SegmentedSwitch {
        id: tabs
        Layout.fillWidth: true
        options: [qsTrId("Settings_Time_Clock"), qsTrId("Settings_Time_Zone"), qsTrId("Settings_Time_Format")]
        onChosen: index => currentIndex = index
    }
    SettingsColumn {
        Layout.fillWidth: true
        Layout.fillHeight: true
        visible: tabs.currentIndex === 0

        SettingSwitch {
            text: qsTrId("Settings_Time_Automatic")
            checked: root.vm.IsSyncEnabled
            onToggled: checked => root.vm.IsSyncEnabled = checked
        }
        SettingLabel {
            visible: !root.vm.HasValidDate
            text: qsTrId("Settings_Time_Invalid")
            color: Theme.outside
        }
        Repeater {
            model: [["Year", 1970, 2100], ["Month", 1, 12], ["Day", 1, 31], ["Hour", 0, 23], ["Minute", 0, 59], ["Second", 0, 59]]
            Stepper {
                required property var modelData
                readonly property string field: "Current" + modelData[0]
                Layout.fillWidth: true
                enabled: !root.vm.IsSyncEnabled
                text: qsTrId("Settings_Time_" + modelData[0])
                from: modelData[1]
                to: modelData[2]
                value: root.vm[field]
                valueText: (value < 10 ? "0" : "") + value
                onStepped: value => root.vm[field] = value
            }
        }
        CommandButton {
            Layout.fillWidth: true
            enabled: !root.vm.IsSyncEnabled
            text: qsTrId("Settings_Time_Now")
            command: root.vm.SetDateAndTimeCommand
        }
    }
    ListView {
        id: zones
        Layout.fillWidth: true
        Layout.fillHeight: true
        visible: tabs.currentIndex === 1
        clip: true
        boundsBehavior: Flickable.StopAtBounds
        model: root.vm.Timezones
        delegate: ListRow {
            required property TimeZoneInfoVM modelData
            width: zones.width
            text: modelData.Location
            detail: modelData.GMTReference + ", " + modelData.LongName
            selected: modelData === root.vm.CurrentTimezone
            icon: selected ? "Icon.Radio.On" : "Icon.Radio.Off"
            onClicked: root.vm.CurrentTimezone = modelData
        }
        onVisibleChanged: showCurrent()
        onHeightChanged: showCurrent()

        function showCurrent() {
            for (let i = 0; visible && i < count; ++i) {
                if (root.vm.Timezones.At(i) === root.vm.CurrentTimezone)
                    positionViewAtIndex(i, ListView.Center);
            }
        }
    }
    DateFormatSettings {
        Layout.fillWidth: true
        Layout.fillHeight: true
        visible: tabs.currentIndex === 2
        vm: root.vm.DateFormat
    }
}
