import QtQuick
import Orvo.Framework
import Orvo.Dialogs
import Orvo.Programs

PopupView {
    id: root

    required property CompleteDialogVM vm

    header: qsTrId("CompleteDialog_Header")
    windowMargin: Theme.edge
    contentMargin: 24
    showCloseButton: !vm.IsStoring
    // At the top, above the system's keyboard.
    verticalWindowAlignment: Qt.AlignTop
    firstField: name.input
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
            id: name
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
