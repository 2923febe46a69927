// Only tests and the gallery use this file: no page needs it.
import QtQuick
import Orvo.Framework
import Orvo.Controls

// A label and a text from a list, with buttons that step to its neighbours.
SpinnerBase {
    id: root

    property string label
    property string icon

    implicitWidth: 404
    implicitHeight: 60
    opacity: enabled ? 1 : 0.45

    Rectangle {
        anchors.fill: parent
        radius: height / 2
        color: Theme.page
        border.width: 1
        border.color: Theme.sand
    }
    Icon {
        id: glyph
        x: 20
        anchors.verticalCenter: parent.verticalCenter
        visible: root.icon !== ""
        icon: root.icon
        color: Theme.soft
    }
    PlainText {
        anchors.verticalCenter: parent.verticalCenter
        x: glyph.visible ? 60 : 24
        width: down.x - x
        text: root.label
        color: Theme.soft
        font.pixelSize: Theme.labelText
    }
    IconButton {
        id: down
        anchors.verticalCenter: parent.verticalCenter
        anchors.right: value.left
        icon: "Icon.Chevron.Left"
        enabled: root.canGoDown
        autoRepeat: true
        onClicked: root.Down()
    }
    TextMetrics {
        id: widest
        text: root.maxValue
        font: value.font
    }
    PlainText {
        id: value
        anchors.verticalCenter: parent.verticalCenter
        anchors.right: up.left
        width: widest.advanceWidth + 4
        horizontalAlignment: Text.AlignHCenter
        text: root.value
        font.weight: Font.Medium
    }
    IconButton {
        id: up
        anchors.verticalCenter: parent.verticalCenter
        anchors.right: parent.right
        anchors.rightMargin: 6
        icon: "Icon.Chevron.Right"
        enabled: root.canGoUp
        autoRepeat: true
        onClicked: root.Up()
    }
}
