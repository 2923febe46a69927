import QtQuick
import QtQuick.Layouts
import Orvo.Framework

// A row that a tap makes the active one. Its children are its cells.
Tappable {
    id: root

    property bool isActive: false
    // The user taps it next.
    property bool isNext: false
    // For text, if the row has one.
    property Item field
    default property alias cells: layout.data

    implicitHeight: Theme.touch + 4

    Rectangle {
        anchors.fill: parent
        color: root.isNext ? Theme.active : root.isActive ? Theme.softActive : Theme.ink
        opacity: root.isNext ? 1 : root.isActive ? 0.4 : root.pressed ? 0.08 : 0
    }
    Hairline {}
    RowLayout {
        id: layout
        anchors { fill: parent; leftMargin: Theme.gap; rightMargin: Theme.gap }
        spacing: Theme.step
    }
}
