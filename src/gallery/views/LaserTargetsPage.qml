pragma ComponentBehavior: Bound
import QtQuick
import QtQuick.Layouts
import Orvo.Framework
import Orvo.Controls
import Orvo.Gallery

// Laser targets: two axes, a line, one axis, near the border, no laser, no device.
PageView {
    Row {
        spacing: Theme.gap
        Layout.fillHeight: true
        Repeater {
            model: LiveSamples.Targets
            LaserTarget {
                required property LaserTargetBaseVM modelData
                vm: modelData
            }
        }
    }
    actions: Repeater {
        model: LiveSamples.Targets
        LaserTargetSpiritLevel1D {
            required property LaserTargetBaseVM modelData
            required property int index
            visible: index === 0
            vm: modelData
        }
    }
    mainAction: TakeValueButton {}
}
