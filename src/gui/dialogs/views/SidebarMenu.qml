pragma ComponentBehavior: Bound
import QtQuick
import Orvo.Framework
import Orvo.Dialogs

// The items of a side menu. A tap selects an item, runs a command or flips a switch.
Item {
    id: root

    required property SidebarMenuVM vm

    implicitWidth: 380

    PlainText {
        x: 24
        y: 28
        width: close.x - x
        text: root.vm.Title === "" ? "" : qsTrId(root.vm.Title)
        color: Theme.card
        font.pixelSize: FontSizes.Header3
        font.weight: Font.Medium
    }
    IconButton {
        id: close
        anchors.right: parent.right
        anchors.rightMargin: 4
        y: 8
        text: qsTrId("Popup_Close")
        icon: "Icon.Close"
        color: Theme.card
        command: root.vm.CloseCommand
        ButtonProperties.bindToKey: "Escape"
    }
    ListView {
        id: items
        // Seven items still fit.
        readonly property real rowHeight: Math.max(84, Math.min(92, (height - bottomMargin + spacing) / Math.max(1, count) - spacing))
        x: 16
        y: 88
        width: parent.width - 32
        height: parent.height - y
        bottomMargin: 16
        spacing: Theme.touchGap
        clip: true
        boundsBehavior: Flickable.StopAtBounds
        model: root.vm.MenuItems
        delegate: SidebarMenuRow {
            width: items.width
            height: items.rowHeight
            menu: root.vm
        }
    }
}
