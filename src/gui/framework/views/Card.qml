import QtQuick
import Orvo.Framework

// A white card that groups related content.
Rectangle {
    color: Theme.card
    radius: Theme.cardRadius
    border.width: Theme.hairline
    border.color: Theme.sand
}
