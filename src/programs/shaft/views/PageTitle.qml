import QtQuick
import Orvo.Framework

// Takes the place of the title bar on a page that hides it. Declare it within the page.
Rectangle {
    property alias text: label.text
    required property Item page

    parent: page
    y: -height
    width: page.width
    height: 72
    color: Theme.dark

    PlainText {
        id: label
        x: 80
        anchors.verticalCenter: parent.verticalCenter
        color: Theme.card
        font.pixelSize: Theme.titleText
        font.weight: Font.Medium
    }
    IconButton {
        anchors { right: parent.right; rightMargin: Theme.edge; verticalCenter: parent.verticalCenter }
        visible: Gui.IsManualEnabled
        text: qsTrId("LayoutRoot_Manual")
        icon: "Icon.Help"
        color: Theme.card
        command: Gui.OpenManualCommand
    }
}
