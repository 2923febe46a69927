import QtQuick
import Orvo.Framework

// A label and a small whole number with minus and plus. The owner sets the value: value: vm.X; onStepped: value => vm.X = value
Rectangle {
    id: root

    property string text
    property int value: 0
    property int from: 0
    property int to: 99
    // The text between the buttons; the number by default.
    property string valueText: value

    signal stepped(int value)

    implicitWidth: 404
    implicitHeight: 60
    radius: height / 2
    color: Theme.page
    border.width: 1
    border.color: Theme.sand
    opacity: enabled ? 1 : 0.45

    PlainText {
        anchors.verticalCenter: parent.verticalCenter
        x: 24
        width: minus.x - x
        text: root.text
        color: Theme.soft
        font.pixelSize: Theme.labelText
    }
    IconButton {
        id: minus
        anchors.verticalCenter: parent.verticalCenter
        anchors.right: number.left
        icon: "Icon.Remove"
        size: 24
        enabled: root.value > root.from
        onClicked: root.stepped(root.value - 1)
    }
    PlainText {
        id: number
        anchors.verticalCenter: parent.verticalCenter
        anchors.right: plus.left
        width: Math.max(implicitWidth, 24)
        horizontalAlignment: Text.AlignHCenter
        text: root.valueText
        font.pixelSize: FontSizes.Header3
        font.weight: Font.Medium
    }
    IconButton {
        id: plus
        anchors.verticalCenter: parent.verticalCenter
        anchors.right: parent.right
        anchors.rightMargin: 6
        icon: "Icon.Add"
        size: 24
        enabled: root.value < root.to
        onClicked: root.stepped(root.value + 1)
    }
}
