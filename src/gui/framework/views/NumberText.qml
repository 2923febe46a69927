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
    // For live values: a minus is left of the item, so that the digits stand still when it comes and goes.
    property bool minusHangs: false
    readonly property real minusWidth: minus.implicitWidth
    readonly property string number: NumericText.WithMinus(value)
    readonly property bool hasHangingMinus: minusHangs && number.startsWith(minus.text)

    implicitWidth: digits.implicitWidth + (unit === "" ? 0 : unitText.implicitWidth + root.size * 0.16)
    implicitHeight: digits.implicitHeight
    baselineOffset: digits.baselineOffset
    transformOrigin: Item.Left
    scale: room > 0 ? Math.min(1, room / Math.max(1, implicitWidth)) : 1

    PlainText {
        id: minus
        anchors.right: digits.left
        visible: root.hasHangingMinus
        text: "\u2212"
        color: root.color
        font: digits.font
    }
    PlainText {
        id: digits
        text: root.hasHangingMinus ? root.number.slice(1) : root.number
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
