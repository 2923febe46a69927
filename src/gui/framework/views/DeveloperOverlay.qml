import QtQuick
import Orvo.Framework

// For developers: whether errors were logged, frame rate, memory and language, each while it is switched on.
Rectangle {
    visible: Gui.ShowErrorIcon || Gui.FPSUpdateRunning || Gui.MemUpdateRunning || Gui.ShowLanguageChanger
    height: Gui.ShowLanguageChanger || Gui.ShowErrorIcon ? Theme.touch : 32
    color: Theme.dark

    Row {
        id: row
        anchors.centerIn: parent
        spacing: 12
        IconButton {
            anchors.verticalCenter: parent.verticalCenter
            visible: Gui.ShowErrorIcon
            text: qsTrId("LogWindow_Title")
            icon: "Icon.Error"
            color: Theme.outside
            command: Gui.ErrorIconPressed
            GM.path: "root/erroricon"
        }
        PlainText {
            anchors.verticalCenter: parent.verticalCenter
            visible: Gui.FPSUpdateRunning
            text: Gui.FPSCount.toFixed(1)
            color: Theme.card
            font.pixelSize: Theme.smallText
        }
        PlainText {
            anchors.verticalCenter: parent.verticalCenter
            visible: Gui.MemUpdateRunning
            text: Gui.MemCount
            color: Theme.card
            font.pixelSize: Theme.smallText
        }
        IconButton {
            visible: Gui.ShowLanguageChanger
            icon: "Icon.Chevron.Left"
            color: Theme.card
            command: Gui.PreviousLang
        }
        PlainText {
            anchors.verticalCenter: parent.verticalCenter
            visible: Gui.ShowLanguageChanger
            text: Gui.CurrentLang
            color: Theme.card
        }
        IconButton {
            visible: Gui.ShowLanguageChanger
            icon: "Icon.Chevron.Right"
            color: Theme.card
            command: Gui.NextLang
        }
    }
}
