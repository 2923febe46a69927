import QtQuick
import Orvo.Framework

// A laser line across a detector; glides from one reading to the next.
Rectangle {
    property real centerY

    y: centerY - height / 2
    width: parent ? parent.width : 0
    height: 12
    color: Theme.softOutside

    Behavior on centerY {
        NumberAnimation {
            duration: Theme.quick
        }
    }

    Rectangle {
        anchors.verticalCenter: parent.verticalCenter
        width: parent.width
        height: 4
        color: Theme.outside
    }
}
