import QtQuick
import Orvo.Framework
import Orvo.Controls

// One value under or beside a live picture. Its minus has a place of its own, so that the digits stand still.
Grid {
    id: root

    required property ValueItem item
    property real size: Theme.valueText
    // The name is left of the number.
    property bool isFlat: false

    // The longest number so far sets the size, so that it stays the same while the value moves.
    readonly property string usualDigits: isFlat ? "88.88" : "8.88"
    readonly property string digits: item.Value.replace("-", "").replace(/\d/g, "8")
    readonly property string unit: item.Unit
    property string longest
    onDigitsChanged: if (digits.length > longest.length)
        longest = digits
    onUnitChanged: longest = ""

    columns: isFlat ? 2 : 1
    columnSpacing: usual.minusWidth + Theme.gap
    leftPadding: isFlat ? 0 : usual.minusWidth
    verticalItemAlignment: Grid.AlignVCenter

    ValueName {
        id: name
        text: root.item.Name
    }
    NumberText {
        room: root.width - (root.isFlat ? name.width + root.columnSpacing : root.leftPadding)
        value: root.item.Unit === "°" ? root.item.Value + "°" : root.item.Value
        unit: root.item.Unit === "°" ? "" : root.item.Unit
        minusHangs: true
        size: Math.min(root.size, root.size * room / Math.max(usual.implicitWidth, 1))
    }
    NumberText {
        id: usual
        visible: false
        value: root.longest.length > root.usualDigits.length ? root.longest : root.usualDigits
        unit: root.item.Unit
        size: root.size
    }
}
