import QtQuick
import Orvo.Framework
import Orvo.Dialogs
import Orvo.Files

PopupView {
    id: root

    required property ShareDialogVM vm

    header: vm.ShareTitle
    contentMargin: 24
    implicitWidth: 592
    implicitHeight: body.height
    buttons: [usb, email]
    buttonLayout: "Horizontal"

    ButtonInfo {
        id: usb
        name: "usb"
        text: qsTrId("FileManager_Source_USB")
        icon: "Icon.Source.USB"
        command: root.vm.USBCommand
    }
    ButtonInfo {
        id: email
        name: "email"
        text: qsTrId("ShareDialog_Email")
        icon: "Icon.Email"
        command: root.vm.EmailCommand
    }
    PlainText {
        id: body
        width: parent.width
        text: root.vm.IsPacking ? qsTrId("ShareDialog_Packing") : root.vm.ShareBody
        wrapMode: Text.Wrap
    }
}
