// Only tests and the gallery use this file: no page needs it.
import QtQuick
import Orvo.Framework
import Orvo.Controls

SpinnerBase {
    id: root

    property string label

    implicitWidth: 120
    implicitHeight: 176
    opacity: enabled ? 1 : 0.45

    Rectangle {
        anchors.fill: parent
        radius: Theme.cardRadius
        color: Theme.page
        border.width: 1
        border.color: Theme.sand
    }
    IconButton {
        anchors.horizontalCenter: parent.horizontalCenter
        icon: "Icon.Chevron.Up"
        enabled: root.canGoUp
        autoRepeat: true
        onClicked: root.Up()
    }
    Column {
        anchors.verticalCenter: parent.verticalCenter
        width: parent.width
        PlainText {
            width: parent.width
            horizontalAlignment: Text.AlignHCenter
            text: root.value
            font.pixelSize: FontSizes.Header3
            font.weight: Font.Medium
        }
        PlainText {
            width: parent.width
            visible: text !== ""
            horizontalAlignment: Text.AlignHCenter
            text: root.label
            color: Theme.soft
            font.pixelSize: Theme.smallText
        }
    }
    IconButton {
        anchors.horizontalCenter: parent.horizontalCenter
        anchors.bottom: parent.bottom
        icon: "Icon.Chevron.Down"
        enabled: root.canGoDown
        autoRepeat: true
        onClicked: root.Down()
    }
}
