import QtQuick
import Orvo.Framework
import Orvo.Controls

// The name of a machine or coupling, and the "+" button that opens its menu. A tap on the name opens it too.
Tappable {
    id: root

    property string letter
    property string detail
    readonly property real room: width - plus.width - Theme.step - (letter === "" ? 0 : badge.width + Theme.step)

    TextMetrics {
        id: wholeName
        text: root.text
        font: name.font
    }
    // No layout: the name's height depends on its width, which would make a layout start over.
    Row {
        anchors.centerIn: parent
        spacing: Theme.step

        LetterBadge {
            id: badge
            anchors.verticalCenter: parent.verticalCenter
            visible: text !== ""
            text: root.letter
        }
        Column {
            anchors.verticalCenter: parent.verticalCenter
            PlainText {
                id: name
                width: Math.min(Math.ceil(wholeName.advanceWidth) + 2, root.room)
                text: root.text
                font.pixelSize: Theme.labelText
                font.weight: Font.Medium
                wrapMode: Text.Wrap
                maximumLineCount: 2
            }
            // Hidden when the name needs two lines.
            PlainText {
                visible: text !== "" && wholeName.advanceWidth <= root.room
                text: root.detail
                color: Theme.soft
                font.pixelSize: Theme.smallText
            }
        }
        Rectangle {
            id: plus
            anchors.verticalCenter: parent.verticalCenter
            width: Theme.touch
            height: Theme.touch
            radius: width / 2
            color: root.pressed ? Theme.pressed(Theme.sand) : Theme.sand
            Icon {
                anchors.centerIn: parent
                icon: "Icon.Add"
            }
        }
    }
}
