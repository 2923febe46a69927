// Only tests and the gallery use this file: no page needs it.
import QtQuick
import Orvo.Framework
import Orvo.Controls

// A detector's angle as a vial. The bubble stays at the end when the angle is beyond it.
Rectangle {
    id: root

    required property LaserTargetBaseVM vm
    // The view model counts in layout units: from -25 to 615.
    readonly property real share: Math.max(0, Math.min(1, (vm.AngleMargin + 25) / 640))

    implicitWidth: 404
    implicitHeight: Theme.touch
    radius: height / 2
    color: Theme.ink

    Rectangle {
        x: 8 + root.share * (root.width - width - 16)
        y: 8
        width: height
        height: root.height - 16
        radius: height / 2
        visible: root.vm.InclinometerVisible
        color: Theme.softOk
    }
    Rectangle {
        anchors.centerIn: parent
        width: root.height
        height: root.height
        color: "transparent"
        border.color: Theme.sand
    }
}
