import QtQuick
import Orvo.Framework
import Orvo.Controls
import Orvo.Gallery

// The menu of a device.
LayoutRoot {
    readonly property LiveDeviceSlotVM place: LiveSamples.Places.At(2) as LiveDeviceSlotVM
    Component.onCompleted: place.ContextMenuOpen = true
    Component.onDestruction: place.ContextMenuOpen = false
    LiveDeviceSlot {
        x: 438
        y: 90
        vm: parent.place
    }
}
