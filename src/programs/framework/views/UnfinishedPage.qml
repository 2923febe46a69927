import QtQuick
import Orvo.Framework
import Orvo.Programs

Item {
    id: root
    required property UnfinishedPageVM vm
    GM.path: "program"

    PlainText {
        anchors.centerIn: parent
        text: qsTrId(root.vm.Text)
        font.pixelSize: Theme.titleText
    }
    CommandButton {
        x: root.width - Theme.edge - width
        y: root.height - 106
        width: Theme.column(root.width, 3)
        primary: true
        icon: Gui.IsEditable ? "Icon.Measure" : "Icon.Home"
        text: qsTrId(Gui.IsEditable ? "Program_BackToMeasuring" : "MainMenu")
        command: root.vm.BackCommand
        GM.path: "program/back"
    }
}
