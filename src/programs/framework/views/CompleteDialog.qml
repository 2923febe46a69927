import QtQuick
import Orvo.Framework
import Orvo.Dialogs
import Orvo.Programs

PopupView {
    id: root

    required property CompleteDialogVM vm

    header: qsTrId("CompleteDialog_Header")
    contentMargin: 24
    showCloseButton: !vm.IsStoring
    implicitWidth: 640
    implicitHeight: content.height
    buttons: [finish]

    ButtonInfo {
        id: finish
        name: "finish"
        text: qsTrId("CompleteDialog_Finish")
        icon: "Icon.Locked"
        command: root.vm.FinalizeMeasurementCommand
    }
    Column {
        id: content
        width: parent.width
        spacing: Theme.gap

        PlainText {
            width: parent.width
            text: root.vm.CanFinalize ? qsTrId("CompleteDialog_Body") : root.vm.CanNotFinalizeText
            wrapMode: Text.Wrap
            elide: Text.ElideNone
        }
        NameField {
            width: parent.width
            vm: root.vm
        }
        CodeRow {
            vm: root.vm
        }
    }
    StoringCover {
        vm: root.vm
    }
}
