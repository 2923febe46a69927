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
    buttons: vm.OffersNewCheck ? [newCheck, unlock] : [unlock]

    ButtonInfo {
        id: newCheck
        name: "newcheck"
        text: qsTrId("UnlockDialog_NewCheck")
        icon: root.vm.ReplacesAnother ? "Icon.Delete" : "Icon.Measure.New"
        deletes: root.vm.ReplacesAnother
        command: root.vm.NewCheckCommand
    }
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
        text: !root.vm.OffersNewCheck ? qsTrId(root.vm.ReplacesAnother ? "UnlockDialog_ReplacesAnother" : "UnlockDialog_Body")
              : qsTrId(root.vm.HasSeveralCouplings ? "UnlockDialog_TrainBody" : "UnlockDialog_NewCheckBody")
                + (root.vm.ReplacesAnother ? ' ' + qsTrId("UnlockDialog_BothReplaceAnother") : "")
        wrapMode: Text.Wrap
        elide: Text.ElideNone
    }
}
