pragma ComponentBehavior: Bound
import QtQuick
import QtQuick.Layouts
import Orvo.Framework
import Orvo.Dialogs
import Orvo.Controls
import Orvo.Values

// The live values at the left, the recorded ones at the right, below them what can be done.
PageView {
    id: root
    required property MeasurementPageVM vm
    GM.path: "values"

    function timeText(seconds: double, size: int): string {
        return isNaN(seconds) ? "---" : Units.Current.Text(seconds, Enum.Quantity.Time, size) + " " + Units.Current.Unit(Enum.Quantity.Time, size);
    }

    GridLayout {
        columns: 2
        columnSpacing: Theme.gap
        rowSpacing: Theme.gap

        Item {
            id: places
            Layout.fillWidth: true
            Layout.fillHeight: true

            Repeater {
                model: root.vm.Slots
                LiveDeviceSlot {
                    required property LiveDeviceSlotVM modelData
                    required property int index
                    readonly property int count: root.vm.NumberOfSlots
                    readonly property bool isAlone: count === 1 || modelData.IsZoomed
                    readonly property real halfWidth: (places.width - Theme.gap) / 2
                    readonly property real halfHeight: (places.height - Theme.gap) / 2

                    vm: modelData
                    x: isAlone || index % 2 === 0 ? 0 : halfWidth + Theme.gap
                    y: isAlone || index < 2 ? 0 : halfHeight + Theme.gap
                    width: isAlone ? places.width : halfWidth
                    height: isAlone || count <= 2 ? places.height : halfHeight
                }
            }
        }
        SavedValuesList {
            Layout.preferredWidth: root.column
            Layout.fillHeight: true
            vm: root.vm.SavedValues

            CommandButton {
                anchors.right: parent.right
                anchors.rightMargin: 8
                y: 8
                height: Theme.touch
                visible: !root.vm.IsInManualMode && !root.vm.IsAutoRecording
                icon: "Icon.Interval"
                text: root.timeText(root.vm.Interval, Enum.Classification.Small) + "  ·  " + root.timeText(root.vm.Duration, Enum.Classification.Medium)
                command: root.vm.AutoRecordMenuCommand
                GM.path: "values/recordmenu"
            }
        }
        RowLayout {
            spacing: Theme.gap
            SegmentedSwitch {
                Layout.preferredWidth: 300
                enabled: root.vm.CanToggleManualAndAuto
                options: [qsTrId("Values_ByHand"), qsTrId("Values_Automatic")]
                currentIndex: root.vm.IsInManualMode ? 0 : 1
                onChosen: index => root.vm.SetManualMode(index === 0)
                GM.path: "values/mode"
            }
            MessagePlace { Layout.fillWidth: true }
        }
        FilterStepper {
            Layout.preferredWidth: root.column
            filter: root.vm.Filter
        }
    }

    actions: [
        PageAction {
            icon: "Icon.Zero"
            text: qsTrId("Values_ZeroAll")
            command: root.vm.ZeroAllCommand
            GM.path: "values/zeroall"
        },
        PageAction {
            icon: "Icon.Halve"
            text: qsTrId("Values_HalveAll")
            command: root.vm.HalveAllCommand
            GM.path: "values/halveall"
        },
        PageAction {
            icon: "Icon.Reset"
            text: qsTrId("Values_ResetAll")
            command: root.vm.ResetAllCommand
            GM.path: "values/resetall"
        },
        PageAction {
            visible: !root.vm.IsAutoRecording
            icon: "Icon.Undo"
            text: qsTrId("Values_Undo")
            command: root.vm.ManualUndoValueCommand
            GM.path: "values/undo"
        },
        Countdown {
            visible: root.vm.IsAutoRecording
            Layout.preferredWidth: Theme.actionWidth
            Layout.fillHeight: true
            vm: root.vm
        }
    ]
    mainAction: [
        MainAction {
            visible: root.vm.NeedsDevices
            icon: "Icon.Prepare.Connect"
            text: qsTrId("MeasurementPage_Buttons_ChooseUnits")
            command: root.vm.PrepareCommand
        },
        MainAction {
            visible: root.vm.IsInManualMode && !root.vm.NeedsDevices
            icon: "Icon.Add"
            text: qsTrId("Values_TakeValue")
            command: root.vm.ManualTakeValueCommand
            GM.path: "values/take"
        },
        MainAction {
            visible: !root.vm.IsInManualMode && !root.vm.NeedsDevices
            icon: root.vm.IsAutoRecording ? "Icon.Stop" : "Icon.Start"
            text: root.vm.IsAutoRecording ? qsTrId("Values_Stop") : qsTrId("Values_Start")
            command: root.vm.ToggleAutoRecordCommand
            GM.path: "values/record"

            // Starts the recording, and then stops it.
            SecondTapStopper {
                anchors.fill: parent
                isOpen: root.vm.IsAutoRecording
            }
        }
    ]
}
