import QtQuick
import QtQuick.Layouts
import Orvo.Framework

// The form of every page: its content, and below it a bar of buttons with the main action at the right.
//
//   PageView {
//       Card { Layout.fillWidth: true; Layout.fillHeight: true }
//       actions: [ PageAction { text: qsTrId("Values_Undo"); command: root.vm.UndoCommand } ]
//       mainAction: MainAction { text: qsTrId("Measure"); command: root.vm.MeasureCommand }
//   }
Item {
    id: root

    // The children of a ColumnLayout that fills the page above the bar.
    default property alias content: contentLayout.data
    // The children of a RowLayout at the left of the bar.
    property alias actions: actionLayout.data
    // The next thing to do. Of several, only one may be visible at a time.
    property alias mainAction: mainLayout.data
    // A third of the page: the width of the main action, and of a column above it.
    readonly property real column: Theme.column(width, 3)

    ColumnLayout {
        id: contentLayout
        anchors { left: parent.left; right: parent.right; top: parent.top; bottom: bar.visible ? bar.top : parent.bottom }
        anchors.margins: Theme.edge
        anchors.bottomMargin: bar.visible ? Theme.gap : Theme.edge
        spacing: Theme.gap
    }
    Item {
        id: bar
        anchors { left: parent.left; right: parent.right; bottom: parent.bottom; margins: Theme.edge }
        height: Theme.barHeight
        visible: actionLayout.children.length + mainLayout.children.length > 0

        RowLayout {
            id: actionLayout
            // Not narrower before the page has its size: a layout keeps the height that its texts need when broken.
            width: bar.width > 0 ? Math.min(implicitWidth, bar.width - (mainLayout.children.length > 0 ? root.column + Theme.gap : 0)) : implicitWidth
            height: bar.height
            spacing: Theme.gap
        }
        RowLayout {
            id: mainLayout
            anchors.right: parent.right
            width: root.column
            height: bar.height
            spacing: Theme.gap
        }
    }
}
