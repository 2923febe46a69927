import QtQuick
import Orvo.Framework

// Separates the rows of a list.
Rectangle {
    width: parent.width
    height: Theme.hairline
    color: Theme.sand
}
