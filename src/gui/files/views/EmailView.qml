pragma ComponentBehavior: Bound
import QtQuick
import QtQuick.Layouts
import Orvo.Framework
import Orvo.Dialogs
import Orvo.Files

PopupView {
    id: root

    required property EmailViewVM vm
    readonly property bool isEditable: vm.IsSetUp && !vm.SendingInProgress && !vm.IsSent

    header: vm.EmailTitle
    showCloseButton: !vm.SendingInProgress
    windowMargin: Theme.edge
    contentMargin: 24
    // At the top, above the system's keyboard; the status line then moves no field.
    verticalWindowAlignment: Qt.AlignTop
    implicitWidth: 860
    implicitHeight: form.implicitHeight
    GM.path: "email"

    component Caption: PlainText {
        Layout.fillWidth: true
        color: Theme.soft
        font.pixelSize: Theme.labelText
    }

    ColumnLayout {
        id: form
        width: parent.width
        spacing: Theme.touchGap

        TextInputField {
            Layout.fillWidth: true
            visible: root.vm.ShowAddressField
            enabled: root.isEditable
            isEmail: true
            placeholderText: qsTrId("EmailView_To")
            text: root.vm.To
            onEdited: text => root.vm.To = text
            nextField: root.vm.IsFeedback ? body.input : subject
            onPreeditTextChanged: root.vm.IsComposing = preeditText !== ""
            GM.path: "email/to"
        }
        Caption {
            visible: !root.vm.IsFeedback
            text: qsTrId("EmailView_Subject")
        }
        TextInputField {
            id: subject
            Layout.fillWidth: true
            visible: !root.vm.IsFeedback
            enabled: root.isEditable
            text: root.vm.Subject
            isSuggested: true
            onEdited: text => root.vm.Subject = text
            GM.path: "email/subject"
        }
        ListView {
            id: previous
            Layout.fillWidth: true
            Layout.preferredHeight: Math.min(count, 2.5) * 64
            visible: !root.vm.IsFeedback && count > 0 && !root.vm.IsSent
            enabled: root.isEditable
            clip: true
            boundsBehavior: Flickable.StopAtBounds
            model: root.vm.PreviouslyUsedEmailAddresses
            delegate: ListRow {
                id: address
                required property string modelData
                width: previous.width
                height: 64
                icon: "Icon.Email"
                text: modelData
                command: root.vm.SelectEmailAddressCommand
                parameter: modelData

                IconButton {
                    icon: "Icon.Close"
                    text: qsTrId("EmailView_Forget")
                    command: root.vm.RemovePreviousEmailCommand
                    parameter: address.modelData
                }
            }
        }
        TextBox {
            id: body
            Layout.fillWidth: true
            Layout.preferredHeight: 166
            visible: root.vm.IsFeedback
            enabled: root.isEditable
            path: "email/body"
            text: root.vm.Body
            onTextChanged: root.vm.Body = text
        }
        Caption {
            text: Converters.StringFormat(qsTrId("EmailView_Attached"), root.vm.FileNames)
        }
        Rectangle {
            Layout.fillWidth: true
            Layout.preferredHeight: status.implicitHeight + 2 * Theme.gap
            visible: status.text !== ""
            radius: Theme.buttonRadius
            color: root.vm.IsSent ? Theme.softOk : root.vm.SendingInProgress ? Theme.page : Theme.softOutside

            PlainText {
                id: status
                x: Theme.edge
                y: Theme.gap
                width: parent.width - 2 * x
                text: root.vm.EmailSendProgress
                wrapMode: Text.Wrap
                maximumLineCount: 4
            }
        }
        RowLayout {
            spacing: Theme.gap

            Caption {
                text: root.vm.IsFeedback ? qsTrId("EmailView_SystemDetails") : ""
                wrapMode: Text.Wrap
            }
            CommandButton {
                readonly property bool isDone: root.vm.IsSent || root.vm.HasFailed
                Layout.preferredWidth: 220
                Layout.preferredHeight: 72
                primary: root.vm.IsSent
                text: qsTrId(isDone ? "AlertDialog_Buttons_Ok" : "EmailDialog_Cancel")
                icon: isDone ? "Icon.Ok" : "Icon.Cancel"
                command: root.vm.AbortOrConfirmCommand
                ButtonProperties.bindToKey: root.vm.IsSent ? "Return, Escape" : "Escape"
                GM.path: "email/close"
            }
            CommandButton {
                Layout.preferredWidth: 260
                Layout.preferredHeight: 72
                visible: !root.vm.IsSent
                primary: true
                text: qsTrId(root.vm.HasFailed ? "FileManager_Import_Error_Retry" : "EmailView_Send")
                icon: "Icon.Email"
                command: root.vm.SendEmailCommand
                GM.path: "email/send"
            }
        }
    }
}
