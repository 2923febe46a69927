import QtQuick
import Orvo.Framework
import Orvo.Controls

// One value under or beside a live picture.
Grid {
    id: root

    required property ValueItem item
    property real size: Theme.valueText
    // The name stands before the number.
    property bool isFlat: false

    columns: isFlat ? 2 : 1
    columnSpacing: 12
    verticalItemAlignment: Grid.AlignVCenter

    ValueName {
        id: name
        text: root.item.Name
    }
    NumberText {
        room: root.width - (root.isFlat ? name.width + root.columnSpacing : Theme.step)
        value: root.item.Unit === "°" ? root.item.Value + "°" : root.item.Value
        unit: root.item.Unit === "°" ? "" : root.item.Unit
        // As large as the usual numbers allow, so that it stays the same while the value moves.
        size: Math.min(root.size, root.size * room / Math.max(usual.implicitWidth, 1))
    }
    NumberText {
        id: usual
        visible: false
        value: root.isFlat ? "-88.88" : "-8.88"
        unit: root.item.Unit
        size: root.size
    }
}
