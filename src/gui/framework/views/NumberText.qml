import QtQuick
import Orvo.Framework

// A measured value as ready text, with a true minus sign, and its unit small beside it.
Item {
    id: root

    property string value
    property string unit
    property real size: Theme.valueText
    property int weight: Font.Medium
    property color color: Theme.ink
    property color unitColor: Theme.soft
    // A longer number shrinks to this width; 0: no limit.
    property real room: 0

    implicitWidth: digits.implicitWidth + (unit === "" ? 0 : unitText.implicitWidth + root.size * 0.16)
    implicitHeight: digits.implicitHeight
    baselineOffset: digits.baselineOffset
    transformOrigin: Item.Left
    scale: room > 0 ? Math.min(1, room / Math.max(1, implicitWidth)) : 1

    PlainText {
        id: digits
        text: NumericText.WithMinus(root.value)
        color: root.color
        font.pixelSize: root.size
        font.weight: root.weight
    }
    PlainText {
        id: unitText
        x: digits.implicitWidth + root.size * 0.16
        anchors.baseline: digits.baseline
        text: root.unit
        color: root.unitColor
        font.pixelSize: Math.max(Theme.smallText, root.size * 0.45)
    }
}
