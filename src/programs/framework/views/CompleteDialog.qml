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
            text: !root.vm.CanFinalize ? root.vm.CanNotFinalizeText
                : root.vm.OtherName !== "" ? Converters.StringFormat(qsTrId("CompleteDialog_NameTaken"), root.vm.OtherName)
                : qsTrId("CompleteDialog_Body")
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
