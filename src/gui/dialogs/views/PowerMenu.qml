import QtQuick
import Orvo.Framework
import Orvo.Dialogs

PopupView {
    id: root

    required property PowerMenuVM vm

    header: qsTrId("PowerMenu_Title")
    contentMargin: 24
    implicitWidth: 400
    implicitHeight: buttons.height

    Column {
        id: buttons
        width: parent.width
        spacing: Theme.touchGap
        CommandButton {
            width: parent.width
            height: 72
            icon: "Icon.Camera"
            text: qsTrId("PowerMenu_ScreenShot")
            command: root.vm.ScreenShotCommand
        }
        CommandButton {
            width: parent.width
            height: 72
            icon: "Icon.Power"
            text: qsTrId("PowerMenu_Exit")
            command: root.vm.ExitCommand
        }
    }
}
