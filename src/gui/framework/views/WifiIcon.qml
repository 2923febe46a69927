import QtQuick
import Orvo.Framework

// The strength of a network, and its state.
Item {
    id: root

    // From 0 to 4; negative when the network is out of range.
    property int level: 4
    property int networkState: WifiIcon.Ok
    property color color: Theme.dark

    // As the Wi-Fi service numbers them.
    enum NetworkState { Locked, Warning, NotInRange, Ok }

    implicitWidth: 40
    implicitHeight: 40

    Icon {
        anchors.fill: parent
        icon: root.networkState === WifiIcon.NotInRange || root.level < 0 ? "Icon.Wifi.Off" : "Icon.Wifi"
        color: Theme.sand
        size: 32
    }
    Item {
        anchors.bottom: parent.bottom
        width: parent.width
        height: root.networkState === WifiIcon.NotInRange ? 0 : parent.height * Math.max(0, Math.min(1, 0.1 + root.level * 0.2))
        clip: true
        Icon {
            anchors.bottom: parent.bottom
            width: parent.width
            height: root.height
            icon: "Icon.Wifi"
            color: root.color
            size: 32
        }
    }
    Icon {
        anchors.right: parent.right
        anchors.bottom: parent.bottom
        visible: root.networkState === WifiIcon.Locked || root.networkState === WifiIcon.Warning
        icon: root.networkState === WifiIcon.Locked ? "Icon.Locked" : "Icon.Warning"
        color: root.networkState === WifiIcon.Locked ? root.color : Theme.near
        size: 16
    }
}
