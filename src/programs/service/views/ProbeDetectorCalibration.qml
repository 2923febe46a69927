import QtQuick
import Orvo.Framework
import Orvo.Service

Item {
    id: root
    required property ProbeDetectorCalibrationVM vm

    Column {
        x: 18
        width: parent.width - 2 * x
        spacing: 24

        PlainText {
            width: parent.width
            text: qsTrId("Service_Probe_Instruction")
            wrapMode: Text.Wrap
            color: Theme.soft
        }
        Row {
            spacing: Theme.step
            Icon {
                icon: "Icon.Vibrometer.Detector"
            }
            PlainText {
                anchors.verticalCenter: parent.verticalCenter
                text: root.vm.ConnectionStatus
            }
        }
        Row {
            spacing: Theme.gap
            NumberText {
                anchors.verticalCenter: parent.verticalCenter
                width: 260
                value: isNaN(root.vm.Acceleration) ? "---" : root.vm.Acceleration.toFixed(3)
                unit: "g"
            }
            Rectangle {
                width: 260
                height: 84
                radius: Theme.buttonRadius
                color: root.vm.IsWithinBand ? Theme.softOk : Theme.page
                PlainText {
                    anchors.centerIn: parent
                    text: root.vm.ControlStatus
                    font.pixelSize: Theme.titleText
                    font.weight: Font.Medium
                }
            }
        }
        Row {
            spacing: Theme.gap
            CommandButton {
                width: 260
                primary: true
                icon: "Icon.Vibrometer.Measure"
                text: qsTrId("Service_Probe_Read")
                command: root.vm.ReadValueCommand
            }
            CommandButton {
                width: 260
                height: 84
                icon: "Icon.Prepare"
                text: qsTrId("Service_Probe_Calibrate")
                command: root.vm.CalibrateCommand
            }
        }
        PlainText {
            width: parent.width
            text: root.vm.CalibrationStatus
            font.pixelSize: Theme.titleText
        }
    }
}
