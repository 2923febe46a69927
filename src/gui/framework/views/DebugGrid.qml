// Only tests and the gallery use this file: it is an aid for developers.
import QtQuick
import QtQuick.Layouts
import Orvo.Framework

// Write it in place of a GridLayout to see what is in its cells, and in those of the layouts inside it: each gets a tint
// of its own.
GridLayout {
    id: root

    property int tints: 0

    function isLayout(item: Item): bool {
        const isGrid = item instanceof GridLayout || item instanceof Grid || item instanceof Flow;
        return isGrid || item instanceof RowLayout || item instanceof ColumnLayout || item instanceof Row || item instanceof Column;
    }
    function tintCells(item: Item) {
        for (const child of Array.from(item.children)) {
            if (isLayout(item) && !isLayout(child))
                tint.createObject(child, { color: Qt.hsva(++tints * 0.382 % 1, 1, 1, 1) });
            // What a button consists of does not matter.
            if (!(child instanceof Tappable))
                tintCells(child);
        }
    }

    Component.onCompleted: tintCells(root)

    Component {
        id: tint
        Rectangle {
            anchors.fill: parent
            opacity: 0.3
        }
    }
}
