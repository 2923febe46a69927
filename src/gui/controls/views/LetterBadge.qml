import QtQuick
import Orvo.Framework

// The letter of a detector or a machine on a dark tile.
Rectangle {
    property alias text: letter.text

    implicitWidth: 44
    implicitHeight: 44
    radius: 8
    color: Theme.dark

    PlainText {
        id: letter
        anchors.centerIn: parent
        color: Theme.card
        font.pixelSize: Theme.titleText
        font.weight: Font.Bold
    }
}
