import QtQuick
import QtQuick.Layouts
import Orvo.Framework
import Orvo.Dialogs
import Orvo.Softfoot

// The feet at the left; the steps for the selected foot at the right.
PageView {
    id: root

    required property SoftfootMeasurementPageVM vm

    GM.path: "softfoot"

    RowLayout {
        spacing: Theme.gap

        Card {
            Layout.fillWidth: true
            Layout.fillHeight: true

            SoftfootValuesUI {
                anchors { fill: parent; margins: 1 }
                vm: root.vm
                footCommand: root.vm.SetFootCommand
                covered: bar.height + Theme.gap
            }
            RowLayout {
                id: bar
                anchors { left: parent.left; right: parent.right; bottom: parent.bottom; margins: Theme.gap }
                spacing: Theme.gap

                MessagePlace { Layout.fillWidth: true }
                Stepper {
                    Layout.preferredWidth: 224
                    text: qsTrId("Values_Filter")
                    value: root.vm.Filter.CurrentFilterLevel
                    from: root.vm.MinimumFilterLevel
                    to: root.vm.Filter.MaxFilterLevel
                    onStepped: value => root.vm.Filter.CurrentFilterLevel = value
                }
            }
        }
        SoftfootStepCard {
            Layout.preferredWidth: root.column
            Layout.fillHeight: true
            vm: root.vm
        }
    }

    actions: [
        PageAction {
            icon: "Icon.Softfoot.ReturnToShaft"
            text: qsTrId("Softfoot_BackShort")
            command: root.vm.BackCommand
            GM.path: "softfoot/back"
        },
        SegmentedSwitch {
            enabled: !root.vm.IsFocused
            options: [qsTrId("Softfoot_Manual"), qsTrId("Softfoot_Automatic")]
            currentIndex: root.vm.UseAutomagic ? 1 : 0
            onChosen: index => root.vm.UseAutomagic = index === 1
        },
        PageAction {
            visible: root.vm.IsFocused
            icon: "Icon.Cancel"
            text: qsTrId("BlockingProgress_Cancel")
            command: root.vm.CancelCommand
            GM.path: "softfoot/cancel"
        }
    ]
    mainAction: NextAction {
        next: root.vm.Next
        fill: root.vm.MainIsNext ? Theme.active : Theme.sand
        GM.path: "softfoot/ok"
    }
}
