import QtQuick
import QtQuick.Layouts
import Orvo.Framework
import Orvo.Controls
import Orvo.Scene
import Orvo.Indexing

// The instruction and its picture at the left, the live laser and detector at the right.
Item {
    id: root
    required property LaserIndexVM vm
    GM.path: "indexing"

    TopBar {
        id: top
        width: parent.width
        text: qsTrId("LaserCalibration_Title")
        openManualCommand: root.vm.HelpCommand

        CommandButton {
            height: Theme.touch
            icon: root.vm.ExitIcon
            text: Converters.StringFormat(qsTrId("LaserCalibration_BackTo"), root.vm.CallingProgramName)
            command: root.vm.ExitCommand
            GM.path: "indexing/exit"
        }
    }
    PageView {
        id: page
        anchors.fill: parent
        anchors.topMargin: top.height - Theme.edge

        RowLayout {
            spacing: Theme.gap

            Card {
                Layout.fillWidth: true
                Layout.fillHeight: true

                SceneView {
                    anchors.fill: parent
                    anchors.margins: Theme.step
                    anchors.topMargin: 156
                    scene: root.vm.Scene
                }
                PlainText {
                    id: phase
                    x: 28
                    y: 20
                    text: root.vm.Phase
                    color: Theme.soft
                    font.pixelSize: Theme.labelText
                }
                PlainText {
                    x: phase.x
                    y: phase.y + phase.height + Theme.step
                    width: parent.width - 2 * x
                    text: root.vm.Message
                    wrapMode: Text.Wrap
                    font.pixelSize: Theme.titleText
                    font.weight: Font.Medium
                    GM.path: "indexing/message"
                }
            }
            ColumnLayout {
                Layout.fillWidth: false
                Layout.preferredWidth: page.column
                spacing: Theme.gap

                LiveDeviceSlot {
                    Layout.fillWidth: true
                    Layout.fillHeight: true
                    Layout.preferredHeight: 1
                    vm: root.vm.LaserSlotVM
                }
                LiveDeviceSlot {
                    Layout.fillWidth: true
                    Layout.fillHeight: true
                    Layout.preferredHeight: 1
                    vm: root.vm.DetectorSlotVM
                }
            }
        }

        actions: [
            PageAction {
                enabled: root.vm.CanBack
                icon: "Icon.Arrow.Back"
                text: qsTrId("LaserCalibration_Back")
                command: root.vm.BackCommand
                GM.path: "indexing/back"
            },
            PageAction {
                primary: root.vm.DeviceDisconnected && !root.vm.DetectorSlotVM.SelectedHasValue
                textSize: Theme.bodyText
                icon: "Icon.Bluetooth"
                text: qsTrId("LaserCalibration_ChooseDetector")
                command: root.vm.DeviceList
                Layout.preferredWidth: 280
                GM.path: "indexing/detectors"
            },
            FilterStepper {
                Layout.preferredWidth: 300
                filter: root.vm.Filter
            }
        ]
        mainAction: MainAction {
            enabled: root.vm.CanProceed
            icon: "Icon.Arrow.Forward"
            text: qsTrId("LaserCalibration_Proceed")
            command: root.vm.ProceedCommand
            GM.path: "indexing/proceed"
        }
    }
}
