import QtQuick
import Orvo.Framework
import Orvo.Controls

// The face of a detector: its middle lines are where the value is 0, and its borders light up when the laser comes
// near.
PsdGrid {
    id: root

    required property PsdDeviceVM vm
    property real halfWidth: vm.HalfPsdSizeV
    // In mm on the detector, from its middle.
    property real zeroX: 0
    readonly property real zeroY: vm.VOffset || 0
    // The height of the laser, from the top.
    readonly property real spotY: placeY(vm.VPsdDisplay)
    default property alias marks: inside.data

    function placeX(position: real): real {
        return width / 2 * (1 + (position / halfWidth || 0));
    }
    function placeY(position: real): real {
        return height / 2 * (1 - (position / vm.HalfPsdSizeV || 0));
    }

    Rectangle {
        y: Math.round(root.placeY(root.zeroY))
        width: root.width
        height: Theme.hairline
        color: Theme.sand
    }
    Rectangle {
        x: Math.round(root.placeX(root.zeroX))
        width: Theme.hairline
        height: root.height
        color: Theme.sand
    }
    Item {
        id: inside
        anchors.fill: parent
        visible: root.vm.Hit
    }
    BorderWarnings {
        showSides: root.vm.ShowSideBorderWarnings
        leftStrength: root.vm.LeftBorderWarningOpacity
        rightStrength: root.vm.RightBorderWarningOpacity
        topStrength: root.vm.TopBorderWarningOpacity
        bottomStrength: root.vm.BottomBorderWarningOpacity
    }
}
