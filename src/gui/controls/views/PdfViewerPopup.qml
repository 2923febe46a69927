import QtQuick
import Orvo.Framework
import Orvo.Dialogs
import Orvo.Controls

PopupView {
    id: root

    required property PdfViewerVM vm

    header: vm.FileName
    windowMargin: Theme.edge
    contentMargin: Theme.gap
    verticalWindowAlignment: 0
    implicitWidth: 1024 + 2 * Theme.gap

    Rectangle {
        anchors.fill: parent
        color: Theme.sand
    }
    PdfViewer {
        anchors.fill: parent
        vm: root.vm
        margin: Theme.gap
        showsPlaceholder: !root.vm.HasFailed
    }
    PlainText {
        anchors.centerIn: parent
        visible: root.vm.HasFailed
        text: qsTrId("PdfViewer_Invalid")
    }
}
