import QtQuick
import Orvo.Framework

// Glides from one reading to the next.
Rectangle {
    id: root

    property real centerX
    property real centerY

    x: centerX - width / 2
    y: centerY - height / 2
    width: 30
    height: 30
    radius: 15
    color: Theme.softOutside

    Behavior on centerX {
        NumberAnimation {
            duration: Theme.quick
        }
    }
    Behavior on centerY {
        NumberAnimation {
            duration: Theme.quick
        }
    }

    Rectangle {
        anchors.centerIn: parent
        width: 16
        height: 16
        radius: 8
        color: Theme.outside
    }
}
