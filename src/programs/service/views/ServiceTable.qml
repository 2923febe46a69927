pragma ComponentBehavior: Bound
import QtQuick
import Orvo.Framework
import Orvo.Service

// A scrolling list of ServiceRows that fills a card.
ListView {
    id: root
    anchors.fill: parent
    anchors.margins: Theme.step
    clip: true
    boundsBehavior: Flickable.StopAtBounds
    delegate: ServiceRowView {
        width: root.width
    }
}
