import QtQuick
import Orvo.Framework
import Orvo.Controls

Item {
    id: root
    required property SpiritLevel1DVM vm

    Vial {
        id: vial
        anchors.centerIn: parent
        width: Math.min(parent.width, parent.height * 1.6, 664)
        height: width * 0.265
        axis: root.vm.Z
    }
    Icon {
        anchors.horizontalCenter: parent.horizontalCenter
        anchors.bottom: vial.top
        anchors.bottomMargin: Theme.gap
        visible: root.vm.ShouldShowLaserIcon && y >= 0
        icon: "Icon.Device.OrvoKem"
        size: IconSizes.Large
    }
}
