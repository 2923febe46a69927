import QtQuick
import Orvo.Framework
import Orvo.Controls
import Orvo.Gallery

// Live views where they are small, and one that is enlarged.
Rectangle {
    color: Theme.page
    LiveDeviceSlot {
        x: 18
        y: 18
        height: 242
        vm: LiveSamples.Slots.At(0) as LiveDeviceSlotVM
    }
    LiveDeviceSlot {
        x: 438
        y: 18
        height: 242
        vm: LiveSamples.Slots.At(1) as LiveDeviceSlotVM
    }
    LiveDeviceSlot {
        x: 858
        y: 18
        height: 242
        vm: LiveSamples.Slots.At(2) as LiveDeviceSlotVM
    }
    LiveDeviceSlot {
        x: 18
        y: 276
        width: 1244
        height: 506
        vm: LiveSamples.Slots.At(0) as LiveDeviceSlotVM
    }
}
