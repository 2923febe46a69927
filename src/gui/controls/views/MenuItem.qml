pragma ComponentBehavior: Bound
import QtQuick
import Orvo.Framework
import Orvo.Controls

// An entry of the main menu, with its own entries below while it is open.
Column {
    id: root

    required property MenuItemVM vm
    readonly property MenuItemCheckboxVM checkbox: vm as MenuItemCheckboxVM
    readonly property Command command: vm.ItemCommand

    ListRow {
        width: root.width
        implicitHeight: 64
        enabled: root.vm.IsEnabled && canExecute(root.command, root.vm.ItemCommandParameter, root.command ? root.command.Revision : 0)
        icon: root.vm.IconResourceKey
        text: root.vm.Caption
        separated: false
        onClicked: root.vm.IsOpen = !root.vm.IsOpen

        Icon {
            anchors.verticalCenter: parent.verticalCenter
            visible: root.vm.HasSubItems
            icon: root.vm.IsOpen ? "Icon.Chevron.Up" : "Icon.Chevron.Down"
            color: Theme.soft
            size: IconSizes.Smallest
        }
        ToggleSwitch {
            visible: root.checkbox !== null
            text: root.vm.Caption
            checked: root.checkbox !== null && root.checkbox.IsChecked
            onToggled: root.vm.IsOpen = true
        }
    }
    Repeater {
        model: root.vm.IsOpen ? root.vm.Items : null
        VmLoader {
            required property MenuItemVM modelData
            x: 46
            width: root.width - x
            vm: modelData
        }
    }
}
