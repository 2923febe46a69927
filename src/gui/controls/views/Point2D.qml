import QtQuick
import Orvo.Controls

Item {
    id: root
    required property Point2DVM vm

    PsdSurface {
        anchors.centerIn: parent
        width: Math.min(parent.width, parent.height)
        height: width
        vm: root.vm
        halfWidth: root.vm.HalfPsdSizeH
        zeroX: root.vm.HOffset || 0
        LaserSpot {
            centerX: parent.width / 2 * (1 + (root.vm.HPsdDisplay / root.vm.HalfPsdSizeH || 0))
            centerY: parent.height / 2 * (1 - (root.vm.VPsdDisplay / root.vm.HalfPsdSizeV || 0))
        }
    }
}
