import QtQuick
import QtQuick.Layouts
import Orvo.Framework
import Orvo.Dialogs
import Orvo.Controls
import Orvo.Scene
import Orvo.Softfoot

// The detectors on the shafts at the left; their laser targets and the machines' names at the right.
PageView {
    id: root

    required property SoftfootPreparePageVM vm

    component MachineTarget: ColumnLayout {
        id: machine

        property alias name: label.text
        required property LaserTargetBaseVM vm

        spacing: Theme.step
        Layout.preferredWidth: 1

        PlainText {
            id: label
            Layout.fillWidth: true
            horizontalAlignment: Text.AlignHCenter
            font.weight: Font.Medium
        }
        LaserTarget {
            vm: machine.vm
            Layout.fillWidth: true
            Layout.fillHeight: true
        }
    }

    GM.path: "softfoot"

    RowLayout {
        spacing: Theme.gap

        Card {
            Layout.fillWidth: true
            Layout.fillHeight: true

            PageSceneView {
                anchors { fill: parent; margins: 1 }
                fillsCard: true
                scene: root.vm.Scene
                bottomInset: Theme.touch
            }
            MessagePlace {
                anchors { left: parent.left; right: parent.right; bottom: parent.bottom; margins: Theme.gap }
            }
        }
        ColumnLayout {
            spacing: Theme.gap
            Layout.fillWidth: false
            Layout.preferredWidth: root.column

            RowLayout {
                spacing: Theme.gap
                layoutDirection: root.vm.IsMirrored ? Qt.RightToLeft : Qt.LeftToRight

                MachineTarget { name: root.vm.S_Name; vm: root.vm.DetectorVM.LaserTargetS }
                MachineTarget { name: root.vm.M_Name; vm: root.vm.DetectorVM.LaserTargetM }
            }
            Card {
                Layout.fillWidth: true
                Layout.preferredHeight: 200

                PlainText {
                    anchors { fill: parent; margins: 20 }
                    text: qsTrId("SoftfootPreparePage_Help")
                    verticalAlignment: Text.AlignVCenter
                    wrapMode: Text.Wrap
                }
            }
        }
    }

    actions: PageAction {
        icon: "Icon.Softfoot.ReturnToShaft"
        text: qsTrId("Softfoot_BackShort")
        command: root.vm.BackCommand
        GM.path: "softfoot/back"
    }
    mainAction: MainAction {
        icon: root.vm.CanTakeValue ? "Icon.Measure" : "Icon.Prepare.Connect"
        text: root.vm.CanTakeValue ? qsTrId("Measure") : qsTrId("MeasurementPage_Buttons_ChooseUnits")
        command: root.vm.CanTakeValue ? root.vm.MeasureCommand : root.vm.ChooseUnitsCommand
        GM.path: "softfoot/next"
    }
}
