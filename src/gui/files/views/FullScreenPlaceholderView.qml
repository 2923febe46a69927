import QtQuick
import Orvo.Dialogs
import Orvo.Files

PopupView {
    id: root

    required property FullScreenWindowPlaceholder vm

    function report() {
        vm.Area = mapToItem(null, 0, 0, width, height);
    }

    horizontalWindowAlignment: 0
    verticalWindowAlignment: 0
    onWidthChanged: Qt.callLater(report)
    onHeightChanged: Qt.callLater(report)
}
