import QtQuick
import Orvo.Framework

// The strips along a detector's borders, which light up as the laser comes near. Strengths are from 0 to 1.
Item {
    id: root

    property bool showSides: true
    property real leftStrength
    property real rightStrength
    property real topStrength
    property real bottomStrength

    component Strip: Rectangle {
        color: Theme.outside
    }

    anchors.fill: parent

    Strip { width: 8; height: root.height; visible: root.showSides; opacity: root.leftStrength }
    Strip { x: root.width - 8; width: 8; height: root.height; visible: root.showSides; opacity: root.rightStrength }
    Strip { width: root.width; height: 8; opacity: root.topStrength }
    Strip { y: root.height - 8; width: root.width; height: 8; opacity: root.bottomStrength }
}
