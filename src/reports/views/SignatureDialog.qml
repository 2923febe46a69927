import QtQuick
import QtQuick.Layouts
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
    implicitHeight: content.implicitHeight
    buttons: [save]

    ButtonInfo {
        id: save
        name: "save"
        text: qsTrId("SignatureDialog_Save")
        icon: "Icon.Save"
        command: root.vm.SaveCommand
    }
    ColumnLayout {
        id: content
        width: parent.width
        spacing: Theme.step

        PlainText {
            text: qsTrId("SignatureDialog_Name")
            color: Theme.soft
            font.pixelSize: Theme.labelText
        }
        TextInputField {
            Layout.fillWidth: true
            text: root.vm.Name
            onEdited: text => root.vm.Name = text
            GM.path: "./name"
        }
        RowLayout {
            Layout.topMargin: Theme.step
            PlainText {
                Layout.fillWidth: true
                Layout.alignment: Qt.AlignBottom
                text: qsTrId("SignatureDialog_Signature")
                color: Theme.soft
                font.pixelSize: Theme.labelText
            }
            CommandButton {
                Layout.preferredHeight: Theme.touch
                icon: "Icon.Undo"
                text: qsTrId("SignatureDialog_Clear")
                command: root.vm.ClearCommand
                GM.path: "./clear"
            }
        }
        Rectangle {
            Layout.fillWidth: true
            Layout.preferredHeight: 260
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
                anchors.fill: parent
                drawing: root.vm.Signature
                GM.path: "./signature"
            }
        }
    }
}
