import QtQuick
import Orvo.Framework
import Orvo.Controls

// A round spirit level. While the bubble is within the inner ring, both fine sensors read.
Item {
    id: root
    required property SpiritLevel2DVM vm
    readonly property bool isFine: vm.X.InHighPrecision && vm.Y.InHighPrecision

    Rectangle {
        id: glass
        anchors.centerIn: parent
        width: Math.min(parent.width, parent.height)
        height: width
        radius: width / 2
        color: root.isFine ? Theme.softOk : Theme.sand
        border.width: 2
        border.color: Theme.soft

        Rectangle {
            anchors.centerIn: parent
            width: Theme.hairline
            height: parent.height
            color: Theme.soft
        }
        Rectangle {
            anchors.centerIn: parent
            width: parent.width
            height: Theme.hairline
            color: Theme.soft
        }
        Rectangle {
            id: bubble
            // The bubble stays inside the glass, whatever both axes read.
            readonly property real distance: Math.max(1, Math.hypot(root.vm.X.BubblePosition, root.vm.Y.BubblePosition))
            readonly property real room: (parent.width - width) / 2
            x: room * (1 + root.vm.X.BubblePosition / distance * 0.96)
            y: room * (1 - root.vm.Y.BubblePosition / distance * 0.96)
            width: parent.width * 0.22
            height: width
            radius: width / 2
            color: Theme.card
            border.width: 2
            border.color: Theme.soft
            Behavior on x {
                NumberAnimation {
                    duration: Theme.quick
                }
            }
            Behavior on y {
                NumberAnimation {
                    duration: Theme.quick
                }
            }
        }
        Rectangle {
            anchors.centerIn: parent
            width: bubble.room + bubble.width
            height: width
            radius: width / 2
            color: "transparent"
            border.width: 2
            border.color: Theme.soft
        }
    }
}
