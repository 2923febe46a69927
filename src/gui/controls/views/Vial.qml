pragma ComponentBehavior: Bound
import QtQuick
import Orvo.Framework
import Orvo.Controls

// A spirit level of one axis. While the bubble is between the marks, the fine sensor reads.
Rectangle {
    id: root

    required property LevelAxisVM axis

    implicitWidth: 332
    implicitHeight: 88
    radius: height / 2
    color: axis.InHighPrecision ? Theme.softOk : Theme.sand
    border.width: 2
    border.color: Theme.soft

    Rectangle {
        id: bubble
        x: (parent.width - width) / 2 * (1 + root.axis.BubblePosition * 0.94)
        anchors.verticalCenter: parent.verticalCenter
        width: height * 1.27
        height: parent.height * 0.68
        radius: height / 2
        color: Theme.card
        border.width: 2
        border.color: Theme.soft
        Behavior on x {
            NumberAnimation {
                duration: Theme.quick
            }
        }
    }
    Repeater {
        model: [-1, 1]
        Rectangle {
            required property int modelData
            x: Math.round(root.width / 2 + modelData * ((root.width - bubble.width) * 0.235 + bubble.width / 2)) - 1
            width: 2
            height: root.height
            color: Theme.soft
        }
    }
}
