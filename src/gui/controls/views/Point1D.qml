import QtQuick
import Orvo.Controls

Item {
    id: root
    required property Point1DVM vm

    PsdSurface {
        id: surface
        anchors.centerIn: parent
        width: height * 0.4
        height: parent.height
        vm: root.vm
        LaserSpot {
            centerX: parent.width / 2
            centerY: surface.spotY
        }
    }
}
