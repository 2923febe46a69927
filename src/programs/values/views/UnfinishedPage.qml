import QtQuick
import Orvo.Framework
import Orvo.Values

Item {
    id: root
    required property UnfinishedPageVM vm
    GM.path: "values"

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
        text: qsTrId(Gui.IsEditable ? "Values_BackToMeasuring" : "MainMenu")
        command: root.vm.BackCommand
        GM.path: "values/back"
    }
}
