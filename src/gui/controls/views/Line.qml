import QtQuick
import Orvo.Controls

Item {
    id: root
    required property LineVM vm

    PsdSurface {
        anchors.centerIn: parent
        width: height * 0.4
        height: parent.height
        vm: root.vm
        LaserLine {
            centerY: parent.height / 2 * (1 - (root.vm.VPsdDisplay / root.vm.HalfPsdSizeV || 0))
        }
    }
}
