pragma ComponentBehavior: Bound
import QtQuick
import Orvo.Framework

// The dark bar above a program's pages: its name, the open measurement, the steps, and status icons.
Rectangle {
    id: root

    color: Theme.dark
    implicitHeight: 72

    Column {
        x: 80
        anchors.verticalCenter: parent.verticalCenter
        width: Math.min(steps.x, root.width / 2) - x - 16
        PlainText {
            id: title
            width: parent.width
            text: Gui.Title
            color: Theme.card
            font.pixelSize: Theme.titleText
            font.weight: Font.Medium
        }
        PlainText {
            width: parent.width
            visible: text !== ""
            text: Gui.SubTitle
            elide: Text.ElideMiddle  // names that are proposed differ at the end
            color: Theme.sand
            font.pixelSize: Theme.smallText
        }
    }
    WorkflowBar {
        id: steps
        // In the middle, unless the program's name needs the room.
        x: Math.min(corner.x - width - 12, Math.max((root.width - width) / 2, title.implicitWidth + 104))
        anchors.verticalCenter: parent.verticalCenter
        vm: Gui.Workflow
        maximumWidth: corner.x - 90
    }
    Row {
        id: corner
        anchors.right: parent.right
        anchors.rightMargin: 12
        anchors.verticalCenter: parent.verticalCenter
        spacing: Theme.touchGap
        Repeater {
            model: Gui.UpperRightCornerContents
            VmLoader {
                required property VM modelData
                anchors.verticalCenter: parent ? parent.verticalCenter : undefined
                vm: modelData
            }
        }
        IconButton {
            visible: Gui.IsManualEnabled
            text: qsTrId("LayoutRoot_Manual")
            icon: "Icon.Help"
            color: Theme.card
            command: Gui.OpenManualCommand
        }
        IconButton {
            text: qsTrId(Gui.IsEditable ? "CompleteDialog_Header" : "UnlockDialog_Header")
            icon: Gui.IsEditable ? "Icon.Unlocked" : "Icon.Locked"
            color: Theme.card
            enabled: command !== null
            command: Padlock.command as Command
            GM.path: "root/padlock"
        }
    }
}
