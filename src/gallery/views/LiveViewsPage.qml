pragma ComponentBehavior: Bound
import QtQuick
import Orvo.Framework
import Orvo.Controls
import Orvo.Gallery

// A live view of each kind.
Rectangle {
    color: Theme.page
    Grid {
        x: 16
        y: 12
        columns: 5
        spacing: 8
        Repeater {
            model: LiveSamples.Slots
            LiveDeviceSlot {
                required property LiveDeviceSlotVM modelData
                vm: modelData
                width: 243
                height: 384
            }
        }
    }
}
