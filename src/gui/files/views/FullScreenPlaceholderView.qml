import QtQuick
import Orvo.Dialogs
import Orvo.Files

PopupView {
    id: root

    required property FullScreenWindowPlaceholder vm

    horizontalWindowAlignment: 0
    verticalWindowAlignment: 0
    onWidthChanged: report.restart()
    onHeightChanged: report.restart()

    // When the popup around it is in place too.
    Timer {
        id: report
        interval: 0
        onTriggered: root.vm.Area = root.mapToItem(null, 0, 0, root.width, root.height)
    }
}
