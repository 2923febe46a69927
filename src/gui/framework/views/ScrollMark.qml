import QtQuick
import Orvo.Framework

// Shows at the right edge of its parent which part of a list is in view.
Rectangle {
    required property Flickable view

    x: parent.width - 10
    y: Theme.step + (parent.height - height - 2 * Theme.step) * view.visibleArea.yPosition / Math.max(0.001, 1 - view.visibleArea.heightRatio)
    width: 6
    height: Math.max(32, (parent.height - 2 * Theme.step) * view.visibleArea.heightRatio)
    radius: 3
    visible: view.contentHeight > view.height
    color: Theme.soft
}
