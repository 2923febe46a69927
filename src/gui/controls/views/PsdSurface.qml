pragma ComponentBehavior: Bound
import QtQuick
import Orvo.Framework
import Orvo.Controls

// The face of a detector: its middle lines are where the value is 0, and its borders light up when the laser comes
// near.
Rectangle {
    id: root

    required property PsdDeviceVM vm
    property real halfWidth: vm.HalfPsdSizeV
    // In mm on the detector, from its middle.
    property real zeroX: 0
    readonly property real zeroY: vm.VOffset || 0
    readonly property real spotY: placeY(vm.VPsdDisplay)
    default property alias marks: inside.data

    function placeX(position: real): real {
        return width / 2 * (1 + (position / halfWidth || 0));
    }
    function placeY(position: real): real {
        return height / 2 * (1 - (position / vm.HalfPsdSizeV || 0));
    }

    radius: 6
    color: Theme.ink
    clip: true

    Repeater {
        model: 9
        Rectangle {
            required property int index
            y: Math.round(root.height * (index + 1) / 10)
            width: root.width
            height: 1
            color: Theme.soft
            opacity: 0.35
        }
    }
    Repeater {
        model: Math.max(0, Math.round(10 * root.width / root.height || 0) - 1)
        Rectangle {
            required property int index
            x: Math.round(root.height * (index + 1) / 10)
            width: 1
            height: root.height
            color: Theme.soft
            opacity: 0.35
        }
    }
    Rectangle {
        y: Math.round(root.placeY(root.zeroY))
        width: root.width
        height: 1
        color: Theme.sand
    }
    Rectangle {
        x: Math.round(root.placeX(root.zeroX))
        width: 1
        height: root.height
        color: Theme.sand
    }
    Item {
        id: inside
        anchors.fill: parent
        visible: root.vm.Hit
    }

    component Border: Rectangle {
        color: Theme.outside
    }
    Border {
        width: 8
        height: parent.height
        visible: root.vm.ShowSideBorderWarnings
        opacity: root.vm.LeftBorderWarningOpacity
    }
    Border {
        x: parent.width - 8
        width: 8
        height: parent.height
        visible: root.vm.ShowSideBorderWarnings
        opacity: root.vm.RightBorderWarningOpacity
    }
    Border {
        width: parent.width
        height: 8
        opacity: root.vm.TopBorderWarningOpacity
    }
    Border {
        y: parent.height - 8
        width: parent.width
        height: 8
        opacity: root.vm.BottomBorderWarningOpacity
    }
}
