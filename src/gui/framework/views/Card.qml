import QtQuick
import Orvo.Framework

// What belongs together lies on one card.
Rectangle {
    color: Theme.card
    radius: Theme.cardRadius
    border.width: 1
    border.color: Theme.sand
}
