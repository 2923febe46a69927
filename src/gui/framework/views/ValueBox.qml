// Only tests and the gallery use this file: no page needs it.
import QtQuick
import Orvo.Framework

// A value as ready text that fills its box, with a label above and a serial number below where they are given.
Rectangle {
    id: root

    property string label
    property string value
    property string unit
    property string serial
    // Soft grey is hard to read on a colour.
    property color labelColor: Qt.colorEqual(color, Theme.card) ? Theme.soft : Theme.ink
    property color valueColor: Theme.ink

    implicitWidth: 194
    implicitHeight: 110
    radius: Theme.cardRadius
    color: Theme.card
    border.width: 1
    border.color: Theme.sand

    PlainText {
        id: top
        x: 16
        y: 10
        width: parent.width - 32
        visible: root.label !== ""
        text: root.label
        color: root.labelColor
        font.pixelSize: Theme.labelText
    }
    NumberText {
        readonly property real space: bottom.y - (root.label === "" ? 0 : top.y + top.height)
        anchors.horizontalCenter: parent.horizontalCenter
        y: bottom.y - (space + height) / 2
        transformOrigin: Item.Center
        room: root.width - 32
        value: root.value
        unit: root.unit
        color: root.valueColor
        unitColor: root.labelColor
        size: Math.max(FontSizes.Body, Math.min(space * 0.75, (root.width - 32) / Math.max(4, value.length + unit.length * 0.5) * 1.7))
    }
    PlainText {
        id: bottom
        x: 16
        y: parent.height - (root.serial === "" ? 0 : height + 8)
        width: parent.width - 32
        visible: root.serial !== ""
        horizontalAlignment: Text.AlignHCenter
        text: root.serial
        color: root.labelColor
        font.pixelSize: Theme.smallText
    }
}
