pragma ComponentBehavior: Bound
import QtQuick
import Orvo.Framework
import Orvo.Dialogs
import Orvo.Controls

PopupView {
    id: root

    required property LaserSettingsDialogVM vm
    readonly property var filters: ["Low", "Medium", "High"]
    readonly property var views: [
        ["LaserTilt", "LiveDevice_Laser_Settings_View_SpiritLevels"],
        ["LaserTiltLowRes", "LiveDevice_Laser_Settings_View_MeasurementValues"],
        ["LaserTiltRing", "LiveDevice_Laser_Settings_View_CrossView"],
        ["LaserConfig", "LiveDevice_Laser_Settings_View_Status"],
        ["LaserSystemInfo", "LiveDevice_Laser_Settings_View_SystemInfo"]
    ]

    header: vm.Title
    contentMargin: 24
    implicitWidth: 720
    implicitHeight: content.height

    component Heading: PlainText {
        color: Theme.soft
        font.pixelSize: Theme.labelText
    }

    Column {
        id: content
        width: parent.width
        spacing: Theme.step
        enabled: root.vm.DeviceIsOnline
        opacity: enabled ? 1 : 0.45

        Heading {
            text: qsTrId("LiveDevice_Laser_Settings_AllLasers")
        }
        ListRow {
            width: parent.width
            visible: root.vm.ShakeWarningSettingsAccessible
            text: qsTrId("LiveDevice_Laser_Settings_Shake")
            command: root.vm.SetShakeWarningCommand
            parameter: !root.vm.ShakeWarningEnabled
            ToggleSwitch {
                checked: root.vm.ShakeWarningEnabled
                command: root.vm.SetShakeWarningCommand
                parameter: !checked
            }
        }
        ListRow {
            width: parent.width
            text: qsTrId("LiveDevice_Laser_Settings_Temp")
            command: root.vm.SetTempWarningCommand
            parameter: !root.vm.TempWarningEnabled
            ToggleSwitch {
                checked: root.vm.TempWarningEnabled
                command: root.vm.SetTempWarningCommand
                parameter: !checked
            }
        }
        Heading {
            topPadding: Theme.step
            text: qsTrId("LiveDevice_Laser_Settings_Filter")
        }
        SegmentedSwitch {
            width: parent.width
            options: root.filters.map(filter => qsTrId("LiveDevice_Laser_Settings_Filter_" + filter))
            currentIndex: root.filters.indexOf(root.vm.FilterLevel)
            onChosen: index => root.vm.SetFilterLevelCommand.Execute(root.filters[index])
        }
        Heading {
            topPadding: Theme.step
            text: qsTrId("LiveDevice_Laser_Settings_View")
        }
        SegmentedSwitch {
            width: parent.width
            options: root.views.map(view => qsTrId(view[1]))
            currentIndex: root.views.findIndex(view => view[0] === root.vm.DeviceView)
            onChosen: index => root.vm.SetDeviceViewCommand.Execute(root.views[index][0])
        }
    }
}
