import QtQuick
import Orvo.Framework

// A quiet button without a frame, for title bars and the corners of cards. Its text is for screen readers only.
Tappable {
    id: root

    property string icon
    property color color: Theme.dark
    property real size: IconSizes.Small

    Rectangle {
        anchors.fill: parent
        radius: Theme.buttonRadius
        color: root.color
        opacity: root.pressed ? 0.15 : 0
    }
    Icon {
        anchors.centerIn: parent
        icon: root.icon
        color: root.color
        size: root.size
        opacity: root.usable ? 1 : 0.35
    }
}
