import QtQuick
import Orvo.Controls

Item {
    id: root
    required property Point1DVM vm

    PsdSurface {
        anchors.centerIn: parent
        width: height * 0.4
        height: parent.height
        vm: root.vm
        LaserSpot {
            centerX: parent.width / 2
            centerY: parent.height / 2 * (1 - (root.vm.VPsdDisplay / root.vm.HalfPsdSizeV || 0))
        }
    }
}
