pragma ComponentBehavior: Bound
import QtQuick
import Orvo.Framework
import Orvo.Controls

// The bore with the points that were taken, and the detector's current position, seen from the detector towards the laser.
Item {
    id: root
    required property BoreCenterDeviceVM vm
    readonly property real bore: Math.min(width, height) / 2 - 14

    component AtAngle: Rectangle {
        property real angle  // from the top, counterclockwise
        readonly property real turn: angle * Math.PI / 180
        x: root.width / 2 - root.bore * Math.sin(turn) - width / 2
        y: root.height / 2 - root.bore * Math.cos(turn) - height / 2
        height: width
        radius: width / 2
    }

    Rectangle {
        anchors.centerIn: parent
        width: 2 * root.bore
        height: width
        radius: root.bore
        color: "transparent"
        border.width: 3
        border.color: Theme.soft
    }
    PsdSurface {
        id: surface
        anchors.centerIn: parent
        width: height * 0.4
        height: root.bore * 1.2
        vm: root.vm
        LaserSpot {
            centerX: parent.width / 2
            centerY: surface.spotY
        }
    }
    Repeater {
        model: root.vm.RegisteredInclinometerPoints
        AtAngle {
            required property double modelData
            readonly property bool isChosen: modelData === root.vm.CurrentlySelectedPoint
            angle: modelData
            width: isChosen ? 26 : 18
            color: isChosen ? Theme.active : Theme.dark
        }
    }
    AtAngle {
        visible: !isNaN(root.vm.Incl)
        angle: root.vm.Incl || 0
        width: 28
        color: "transparent"
        border.width: 4
        border.color: Theme.outside
    }
}
