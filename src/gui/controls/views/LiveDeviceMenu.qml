pragma ComponentBehavior: Bound
import QtQuick
import Orvo.Framework
import Orvo.Controls

// What can be done with the device in a slot.
Card {
    id: root

    required property LiveDeviceSlotVM vm

    width: 340
    height: entries.height + 16

    MouseArea {
        anchors.fill: parent
    }

    component Entry: ListRow {
        width: root.width
        implicitHeight: 64
        separated: false
        onClicked: root.vm.ContextMenuOpen = false
    }
    Column {
        id: entries
        y: 8
        Entry {
            visible: root.vm.CanZero
            icon: "Icon.Zero"
            text: qsTrId("LiveDevice_Zero")
            command: root.vm.ZeroDeviceCommand
        }
        // Halving and resetting move the zero too, so a page that forbids a new zero offers neither.
        Entry {
            visible: root.vm.CanHalve && root.vm.CanZero
            icon: "Icon.Halve"
            text: qsTrId("LiveDevice_Halve")
            command: root.vm.HalveDeviceCommand
        }
        Entry {
            visible: root.vm.CanZero
            icon: "Icon.Reset"
            text: qsTrId("LiveDevice_Reset")
            command: root.vm.ResetDeviceCommand
        }
        Entry {
            visible: root.vm.CanZoom
            icon: "Icon.Search"
            text: qsTrId("LiveDevice_Zoom")
            command: root.vm.ToggleZoom
        }
        Repeater {
            model: root.vm.AdditionalContextMenuItems
            Entry {
                required property ContextMenuItemVM modelData
                visible: modelData.IsVisible
                enabled: modelData.IsEnabled
                icon: modelData.Icon
                text: modelData.Title
                command: modelData.Command
            }
        }
    }
}
