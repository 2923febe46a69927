import QtQuick
import Orvo.Framework
import Orvo.Dialogs
import Orvo.Controls
import Orvo.Reports

PopupView {
    id: root

    required property SignatureDialogVM vm

    header: qsTrId("ReportPage_SavePdf")
    contentMargin: 24
    implicitWidth: 840
    implicitHeight: content.height
    buttons: [save]

    ButtonInfo {
        id: save
        name: "save"
        text: qsTrId("SignatureDialog_Save")
        icon: "Icon.Save"
        command: root.vm.SaveCommand
    }
    Column {
        id: content
        width: parent.width
        spacing: Theme.step

        PlainText {
            text: qsTrId("SignatureDialog_Name")
            color: Theme.soft
            font.pixelSize: Theme.labelText
        }
        TextInputField {
            width: parent.width
            nextField: canvas  // the keyboard closes
            text: root.vm.Name
            onEdited: text => root.vm.Name = text
            GM.path: "./name"
        }
        Item {
            width: parent.width
            height: Theme.touch + Theme.step
            PlainText {
                anchors.bottom: parent.bottom
                text: qsTrId("SignatureDialog_Signature")
                color: Theme.soft
                font.pixelSize: Theme.labelText
            }
            CommandButton {
                anchors { right: parent.right; bottom: parent.bottom }
                height: Theme.touch
                icon: "Icon.Undo"
                text: qsTrId("SignatureDialog_Clear")
                command: root.vm.ClearCommand
                GM.path: "./clear"
            }
        }
        Rectangle {
            width: parent.width
            height: 260
            radius: Theme.buttonRadius
            color: Theme.page
            border.color: Theme.sand

            PlainText {
                anchors.centerIn: parent
                visible: root.vm.Signature.IsEmpty
                text: qsTrId("SignatureDialog_SignHere")
                color: Theme.soft
            }
            DrawableCanvas {
                id: canvas
                anchors.fill: parent
                drawing: root.vm.Signature
                GM.path: "./signature"
            }
        }
    }
}
