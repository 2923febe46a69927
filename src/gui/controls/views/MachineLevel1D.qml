import QtQuick
import Orvo.Controls

Item {
    id: root
    required property MachineLevel1DVM vm

    Vial {
        anchors.centerIn: parent
        width: Math.min(parent.width, parent.height * 1.6, 664)
        height: width * 0.265
        axis: root.vm.X
    }
}
