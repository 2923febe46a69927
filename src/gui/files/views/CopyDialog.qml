import QtQuick
import Orvo.Dialogs
import Orvo.Controls
import Orvo.Files

PopupView {
    id: root

    required property CopyDialogVM vm

    header: qsTrId("Copy_Header")
    contentMargin: 24
    implicitWidth: 592
    implicitHeight: progress.height

    BlockingProgress {
        id: progress
        width: parent.width
        label: root.vm.CurrentFile
        progress: root.vm.Progress
        abortCommand: root.vm.DoneCommand
    }
}
