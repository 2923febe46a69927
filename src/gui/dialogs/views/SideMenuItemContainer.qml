import QtQuick
import Orvo.Framework
import Orvo.Dialogs

// The selected item of a side menu, and the way out of the menu.
Item {
    id: root

    required property SideMenuItemContainerVM vm
    readonly property SideMenuItemBase item: vm.MenuItem
    readonly property SideBarInputBase input: item as SideBarInputBase
    // "Next", which has the key of the yellow button.
    readonly property bool hasNext: extra.count > 0 && (extra.buttons[0] as ButtonInfo).bindToKey === "Return"

    implicitWidth: 440

    PlainText {
        x: 32
        y: 32
        width: parent.width - 64
        text: root.input && root.input.Instruction !== "" ? qsTrId(root.input.Instruction) : root.item ? qsTrId(root.item.Title) : ""
        font.pixelSize: FontSizes.Header3
        font.weight: Font.Medium
    }
    VmLoader {
        x: 32
        y: 84
        width: parent.width - 64
        height: (extra.visible ? extra.y : done.y) - y - 36
        enabled: root.item !== null && root.item.IsEnabled
        vm: root.item
    }
    CommandButton {
        id: done
        x: 32
        anchors.bottom: parent.bottom
        anchors.bottomMargin: 36
        width: parent.width - 64
        height: 88
        primary: !root.hasNext
        text: qsTrId("Keyboard_Done")
        command: root.vm.CloseCommand
        ButtonProperties.bindToKey: root.input ? "Return, Escape" : "Escape"
    }
    // In front of the main button: one of these may have its key.
    ButtonList {
        id: extra
        x: 32
        anchors.bottom: done.top
        anchors.bottomMargin: Theme.touchGap
        width: parent.width - 64
        visible: count > 0
        buttons: root.input ? root.input.Buttons : []
        hasPrimary: root.hasNext
    }
}
