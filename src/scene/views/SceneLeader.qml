import QtQuick
import Orvo.Framework
import Orvo.Scene

// A dot on a point of the scene, and a line down from it to the top of an item.
Item {
    id: root

    required property SceneView view
    required property string key
    required property Item target
    // How far above the target the line steps sideways.
    property real knee: Theme.gap

    readonly property point from: pointOf(view, view.point(key))
    readonly property point to: pointOf(target, Qt.point(0, 0))
    readonly property real endX: Math.max(to.x + Theme.gap, Math.min(from.x, to.x + (target ? target.width : 0) - Theme.gap))
    readonly property real kneeY: Math.max(from.y, to.y - knee)

    // Unlike mapFromItem, this follows when one of the items moves.
    function originOf(item: Item): point {
        let sum = Qt.point(0, 0);
        for (let above = item; above; above = above.parent)
            sum = Qt.point(sum.x + above.x, sum.y + above.y);
        return sum;
    }
    function pointOf(item: Item, local: point): point {
        const there = originOf(item), here = originOf(root);
        return Qt.point(Math.round(there.x - here.x + local.x), Math.round(there.y - here.y + local.y));
    }

    visible: view.has(key) && target !== null && target.visible

    Rectangle {
        x: root.from.x
        y: root.from.y
        width: Theme.hairline
        height: root.kneeY - y
        color: Theme.soft
    }
    Rectangle {
        x: Math.min(root.from.x, root.endX)
        y: root.kneeY
        width: Math.abs(root.endX - root.from.x) + 1
        height: Theme.hairline
        color: Theme.soft
    }
    Rectangle {
        x: root.endX
        y: root.kneeY
        width: Theme.hairline
        height: root.to.y - y
        color: Theme.soft
    }
    Rectangle {
        x: root.from.x - 6
        y: root.from.y - 6
        width: 13
        height: 13
        radius: width / 2
        color: Theme.ink
        border.width: 2
        border.color: Theme.card
    }
}
