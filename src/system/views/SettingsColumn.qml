import QtQuick
import QtQuick.Layouts
import Orvo.Framework

// A settings page that may be higher than the sidebar. A bar beside it shows that there is more.
Item {
    id: root

    default property alias rows: column.data

    Flickable {
        id: scroller
        anchors.fill: parent
        clip: true
        contentHeight: column.height
        boundsBehavior: Flickable.StopAtBounds

        ColumnLayout {
            id: column
            width: root.width
            spacing: Theme.touchGap
        }
    }
    Rectangle {
        x: root.width + Theme.touchGap
        y: scroller.visibleArea.yPosition * root.height
        width: 6
        height: scroller.visibleArea.heightRatio * root.height
        radius: 3
        visible: scroller.contentHeight > root.height
        color: Theme.sand
    }
}
