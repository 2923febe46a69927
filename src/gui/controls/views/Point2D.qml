import QtQuick
import Orvo.Controls

Item {
    id: root
    required property Point2DVM vm

    PsdSurface {
        id: surface
        anchors.centerIn: parent
        width: Math.min(parent.width, parent.height)
        height: width
        vm: root.vm
        halfWidth: root.vm.HalfPsdSizeH
        zeroX: root.vm.HOffset || 0
        LaserSpot {
            centerX: surface.placeX(root.vm.HPsdDisplay)
            centerY: surface.spotY
        }
    }
}
