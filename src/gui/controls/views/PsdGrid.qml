pragma ComponentBehavior: Bound
import QtQuick
import Orvo.Framework

// The dark face of a detector with its grid of squares.
Rectangle {
    id: root

    radius: 6
    color: Theme.ink
    clip: true

    Repeater {
        model: 9
        Rectangle {
            required property int index
            y: Math.round(root.height * (index + 1) / 10)
            width: root.width
            height: Theme.hairline
            color: Theme.soft
            opacity: 0.35
        }
    }
    Repeater {
        model: root.height > 0 ? Math.max(0, Math.round(10 * root.width / root.height) - 1) : 0
        Rectangle {
            required property int index
            x: Math.round(root.height * (index + 1) / 10)
            width: Theme.hairline
            height: root.height
            color: Theme.soft
            opacity: 0.35
        }
    }
}
