import QtQuick
import Orvo.Framework
import Orvo.Controls
import Orvo.Gallery

// The menu of a device.
LayoutRoot {
    readonly property LiveDeviceSlotVM slot: LiveSamples.Slots.At(2) as LiveDeviceSlotVM
    Component.onCompleted: slot.ContextMenuOpen = true
    Component.onDestruction: slot.ContextMenuOpen = false
    LiveDeviceSlot {
        x: 438
        y: 90
        vm: parent.slot
    }
}
