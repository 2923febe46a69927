pragma ComponentBehavior: Bound
import QtQuick
import QtQuick.Shapes
import Orvo.Framework

// Where the detectors are, and where they must be turned for live values: a clock face, seen from M towards S.
Rectangle {
    id: root

    property bool narrowMode: true
    property bool showIndicator: false
    // In degrees; plus is towards 9 o'clock.
    property real angle: 0
    // The clock positions to turn to, and the degrees from here to the nearest of them.
    property var positions: []
    property real distance: 0

    implicitWidth: 184
    implicitHeight: 184
    radius: width / 2
    color: Theme.card
    border.color: Theme.soft
    opacity: showIndicator ? 1 : 0
    visible: opacity > 0

    Behavior on opacity {
        NumberAnimation { duration: Theme.slide }
    }
    Repeater {
        model: [12, 3, 6, 9]

        Shape {
            id: mark
            required property int modelData
            // The narrow windows are drawn wider than they are, so that they can be seen.
            readonly property real window: root.narrowMode ? 8 : 86

            anchors.fill: parent
            ShapePath {
                fillColor: "transparent"
                strokeColor: root.positions.includes(mark.modelData) ? Theme.active : "transparent"
                strokeWidth: 16
                capStyle: ShapePath.FlatCap
                PathAngleArc {
                    centerX: root.radius; centerY: root.radius
                    radiusX: root.radius - 14; radiusY: radiusX
                    startAngle: mark.modelData * 30 - 90 - mark.window / 2
                    sweepAngle: mark.window
                }
            }
            PlainText {
                x: root.radius + 56 * Math.sin(mark.modelData * Math.PI / 6) - width / 2
                y: root.radius - 56 * Math.cos(mark.modelData * Math.PI / 6) - height / 2
                text: mark.modelData
                color: Theme.soft
                font.pixelSize: Theme.labelText
            }
        }
    }
    Item {
        anchors.fill: parent
        rotation: -root.angle
        Rectangle { anchors.horizontalCenter: parent.horizontalCenter; y: 2; width: 6; height: 28; radius: 3; color: Theme.ink; antialiasing: true }
    }
    NumberText {
        anchors.centerIn: parent
        value: root.distance.toFixed(0) + "°"
        size: FontSizes.Header1
    }
}
