import QtQuick
import Orvo.Framework
import Orvo.Dialogs
import Orvo.Service

// Everything is at the left, where the keypad does not cover it.
Item {
    id: root
    required property SetDetectorSerialVM vm

    Column {
        x: 18
        width: 720
        spacing: 24

        Row {
            spacing: Theme.step
            Icon {
                icon: root.vm.Connected ? "Icon.Bluetooth.Connected" : "Icon.Bluetooth.Off"
            }
            PlainText {
                anchors.verticalCenter: parent.verticalCenter
                text: root.vm.ConnectionStatusMsg
            }
        }
        Row {
            spacing: Theme.gap
            InputField {
                width: 260
                fill: Theme.page
                largeInfoText: qsTrId("Service_SerialNumber")
                quantity: Enum.Quantity.Number
                isRequired: root.vm.IsTempSerial
                realValue: root.vm.Serial
                onRealValueChanged: root.vm.Serial = realValue
                GM.path: "service/serial"
            }
            CommandButton {
                height: 84
                icon: "Icon.Save"
                text: qsTrId("Service_Serial_Save")
                command: root.vm.SaveSerialToDetectorCommand
                GM.path: "service/save"
            }
            CommandButton {
                height: 84
                icon: "Icon.Reset"
                text: qsTrId("Service_Serial_ReadAgain")
                command: root.vm.ReadSerialFromDetectorCommand
                GM.path: "service/read"
            }
        }
        PlainText {
            width: parent.width
            text: root.vm.InfoMsg
            wrapMode: Text.Wrap
            font.pixelSize: Theme.titleText
        }
    }
}
