import QtQuick
import Orvo.Framework
import Orvo.Dialogs
import Orvo.Controls

PopupView {
    id: root

    required property BlockingProgressVM vm

    showHeader: false
    contentMargin: 24
    implicitWidth: 592
    implicitHeight: content.implicitHeight

    BlockingProgress {
        id: content
        width: parent.width
        label: root.vm.Label
        progress: root.vm.Progress
        abortCommand: root.vm.AbortCommand
        canCancel: root.vm.CanCancel
        isOnlyWayBack: true
    }
}
