import QtQuick
import Orvo.Framework
import Orvo.Dialogs
import Orvo.Programs

PopupView {
    id: root

    required property ContinueDialogVM vm

    header: qsTrId(vm.HeaderText)
    contentMargin: 24
    buttonLayout: "Horizontal"
    implicitWidth: 640
    implicitHeight: body.height
    buttons: vm.KeepsPrevious ? [startNew, goOn] : [goOn, startNew]

    ButtonInfo {
        id: goOn
        name: "continue"
        text: qsTrId(root.vm.ContinueButtonText)
        icon: "Icon.Measure.Continue"
        command: root.vm.ContinueSessionCommand
    }
    ButtonInfo {
        id: startNew
        name: "new"
        text: qsTrId(root.vm.LoadNewButtonText)
        icon: root.vm.LoadNewButtonIcon
        command: root.vm.StartNewSessionCommand
    }
    PlainText {
        id: body
        width: parent.width
        text: qsTrId(root.vm.BodyText)
        wrapMode: Text.Wrap
        elide: Text.ElideNone
    }
}
