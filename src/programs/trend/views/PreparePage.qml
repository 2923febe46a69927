pragma ComponentBehavior: Bound
import QtQuick
import QtQuick.Layouts
import Orvo.Framework
import Orvo.Dialogs
import Orvo.Controls
import Orvo.Scene
import Orvo.Trend

// The machines with the two distances at the left; the laser targets at the right.
PageView {
    id: root

    required property PreparePageVM vm
    readonly property var responders: keypad.responders

    GM.path: "trend"
    Focus.finder: vm

    KeypadButtons {
        id: keypad
        next.onClicked: FocusManager.Next()
    }

    RowLayout {
        spacing: Theme.gap

        Card {
            Layout.fillWidth: true
            Layout.fillHeight: true

            SceneView {
                id: sceneView
                anchors { fill: parent; margins: 4 }
                scene: root.vm.Scene
                bottomInset: Theme.touch + Theme.gap
                fieldSize: Qt.size(140, 68)
                GM.path: "root/input"

                Repeater {
                    model: root.vm.DetectorDistances
                    SceneField {
                        id: place
                        required property InputFieldVM modelData
                        view: sceneView
                        key: modelData.Key
                        InputField {
                            anchors.fill: parent
                            vm: place.modelData
                            fill: Theme.page
                            enabled: Gui.IsEditable
                            opacity: 1 // a finished measurement stays readable
                        }
                    }
                }
            }
            MessagePlace {
                anchors { left: parent.left; right: parent.right; bottom: parent.bottom; margins: Theme.gap }
            }
        }
        GridLayout {
            columns: 2
            columnSpacing: Theme.gap
            rowSpacing: Theme.gap
            Layout.fillWidth: false
            Layout.preferredWidth: root.column

            LayoutRepeater {
                model: [root.vm.DetectorVM.LaserTargetS, root.vm.DetectorVM.LaserTargetM]
                LaserTarget {
                    required property LaserTargetBaseVM modelData
                    vm: modelData
                    Layout.preferredWidth: 1
                    Layout.fillWidth: true
                    Layout.fillHeight: true
                }
            }
            Card {
                Layout.columnSpan: 2
                Layout.fillWidth: true
                Layout.preferredHeight: 200

                PlainText {
                    anchors { fill: parent; margins: 20 }
                    text: qsTrId("Tremora_PreparePage_Help")
                    verticalAlignment: Text.AlignVCenter
                    wrapMode: Text.Wrap
                }
            }
        }
    }

    actions: [
        PageAction {
            icon: "ThermalIcon"
            text: qsTrId("Tremora_Temperature")
            command: root.vm.ShowTemperatureInputDialog
            GM.path: "trend/temperature"
        },
        PageAction {
            Layout.preferredWidth: 270
            icon: "Icon.Shaft.Machine"
            text: root.vm.ConditionText
            command: root.vm.MachineConditionDialogCommand
            GM.path: "trend/condition"
        }
    ]
    mainAction: MainAction {
        icon: root.vm.NeedsDistances ? "Icon.Edit" : root.vm.NeedsDetectors ? "Icon.Prepare.Connect" : "Icon.Measure"
        text: root.vm.NeedsDistances ? qsTrId("ResultPage_EnterDistances")
            : root.vm.NeedsDetectors ? qsTrId("MeasurementPage_Buttons_ChooseUnits") : qsTrId("Measure")
        command: root.vm.NeedsDistances ? root.vm.EnterDistancesCommand
               : root.vm.NeedsDetectors ? root.vm.DetectorVM.ShowDeviceLists : root.vm.MeasureCommand
        GM.path: "trend/next"
    }
}
