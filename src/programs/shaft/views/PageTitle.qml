import QtQuick
import Orvo.Framework

// Takes the place of the title bar on a page that hides it. Declare it within the page. It is shown in the frame, since
// newer versions of Qt deliver no taps to what lies outside its parent.
Rectangle {
    property alias text: label.text

    parent: TitlePlace.item
    width: parent ? parent.width : 0
    height: parent ? parent.height : 0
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
