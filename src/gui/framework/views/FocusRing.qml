import QtQuick
import Orvo.Framework

// A spotlight: darkens everything outside a circle.
Item {
    id: root

    property bool isShowing: false
    // The ring's diameter as a part of the width.
    property real ringSizePercentage: 0
    // How far the dark area has closed around the ring, from 0 to 1.
    property real closing: isShowing ? 1 : 0

    // How far the circle is to the right of the middle.
    property real shift: 0

    readonly property real ringSize: width * ringSizePercentage
    readonly property real ringThickness: width * 0.0076
    readonly property real backgroundThickness: Math.hypot(width / 2, height / 2)
    readonly property real backgroundRingSize: {
        const closed = Math.max(0, Math.min(1, closing));
        const radius = ringSize / 2;
        const open = Math.min(width / 2 + (radius - width / 2) * closed, height / 2 + (radius - height / 2) * closed);
        return 2 * (backgroundThickness + open) - ringThickness;
    }

    clip: true
    opacity: isShowing ? 1 : 0
    visible: opacity > 0

    Behavior on closing {
        NumberAnimation {
            duration: Theme.slide
        }
    }
    Behavior on shift {
        NumberAnimation {
            duration: Theme.slide
        }
    }
    Behavior on opacity {
        NumberAnimation {
            duration: Theme.slide
        }
    }

    Rectangle {
        anchors.centerIn: parent
        anchors.horizontalCenterOffset: root.shift
        width: root.backgroundRingSize
        height: width
        // With half the width, a line below the ring shows at some sizes.
        radius: width / 2 - 1
        color: "transparent"
        border.width: root.backgroundThickness
        border.color: Qt.rgba(0, 0, 0, 0.4)
    }
    Rectangle {
        anchors.centerIn: parent
        anchors.horizontalCenterOffset: root.shift
        width: root.ringSize
        height: width
        radius: width / 2
        color: "transparent"
        border.width: root.ringThickness
        border.color: Theme.active
    }
}
