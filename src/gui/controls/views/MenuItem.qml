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
    readonly property bool isExecutable: canExecute(command, vm.ItemCommandParameter, command ? command.Revision : 0)

    // The revision only makes the binding ask again.
    function canExecute(asked: Command, parameter: var, revision: int): bool {
        return !asked || asked.CanExecute(parameter);
    }

    ListRow {
        width: root.width
        implicitHeight: 64
        enabled: root.vm.IsEnabled && root.isExecutable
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
