import QtQuick
import Orvo.Framework
import Orvo.Dialogs
import Orvo.Programs

PopupView {
    id: root

    required property UnlockDialogVM vm

    header: qsTrId("UnlockDialog_Header")
    contentMargin: 24
    implicitWidth: 592
    implicitHeight: body.height
    buttons: [unlock]

    ButtonInfo {
        id: unlock
        name: "unlock"
        text: qsTrId("UnlockDialog_Unlock")
        icon: root.vm.ReplacesAnother ? "Icon.Delete" : "Icon.Unlocked"
        deletes: root.vm.ReplacesAnother
        command: root.vm.UnlockMeasurementCommand
    }
    PlainText {
        id: body
        width: parent.width
        text: root.vm.ReplacesAnother ? qsTrId("UnlockDialog_ReplacesAnother") : qsTrId("UnlockDialog_Body")
        wrapMode: Text.Wrap
        elide: Text.ElideNone
    }
}
