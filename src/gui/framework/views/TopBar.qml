import QtQuick
import Orvo.Framework

// The head of a page that has no title area: the way back, the page's name, and the manual.
Item {
    id: root

    property string text
    property Command backCommand: null
    property bool backIsEnabled: true
    property string backIcon: "Icon.Arrow.Back"
    property string backText
    property bool isManualEnabled: Gui.IsManualEnabled
    property Command openManualCommand: Gui.OpenManualCommand
    // More buttons, left of the manual's.
    default property alias content: end.data

    implicitWidth: Sizes.ScreenWidth
    implicitHeight: 72

    IconButton {
        id: back
        anchors.verticalCenter: parent.verticalCenter
        x: 12
        visible: root.backCommand !== null
        enabled: root.backIsEnabled
        text: root.backText
        icon: root.backIcon
        command: root.backCommand
    }
    PlainText {
        anchors.verticalCenter: parent.verticalCenter
        x: back.visible ? back.x + back.width + 8 : 28
        width: end.x - x - 16
        text: root.text
        font.pixelSize: Theme.titleText
        font.weight: Font.Medium
    }
    Row {
        id: end
        anchors.verticalCenter: parent.verticalCenter
        anchors.right: manual.left
        anchors.rightMargin: manual.visible ? spacing : 0
        spacing: Theme.touchGap
    }
    IconButton {
        id: manual
        anchors.verticalCenter: parent.verticalCenter
        anchors.right: parent.right
        anchors.rightMargin: 12
        width: visible ? implicitWidth : 0
        visible: root.isManualEnabled
        text: qsTrId("LayoutRoot_Manual")
        icon: "Icon.Help"
        color: Theme.soft
        command: root.openManualCommand
    }
}
