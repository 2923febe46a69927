pragma ComponentBehavior: Bound
import QtQuick
import Orvo.Framework
import Orvo.Controls
import Orvo.Gallery

// A measuring page as the sketches have it.
Item {
    id: root
    required property SamplePageVM vm

    LiveDeviceSlot { x: 18; y: 18; vm: LiveSamples.Slots.At(0) as LiveDeviceSlotVM }
    LiveDeviceSlot { x: 438; y: 18; vm: LiveSamples.Slots.At(1) as LiveDeviceSlotVM }
    Card {
        x: 858
        y: 18
        width: 404
        height: 500
        clip: true
        PlainText { x: 20; y: 24; text: "Recorded"; font.weight: Font.Medium }
        PlainText { x: 116; y: 24; text: "7"; color: Theme.soft }
        Column {
            y: 92
            width: parent.width
            Repeater {
                model: 6
                ListRow {
                    id: row
                    required property int index
                    width: parent ? parent.width : 0
                    text: 7 - index
                    selected: index === 0
                    NumberText { value: "0.3" + (9 - row.index); size: FontSizes.TableBody; weight: Font.Normal }
                    NumberText { value: "-5.5" + row.index; size: FontSizes.TableBody; weight: Font.Normal }
                }
            }
        }
    }
    SegmentedSwitch { x: 18; y: 534; options: ["By hand", "Automatic"] }
    Stepper { x: 858; y: 534; text: "Filter"; value: 3 }
    Row {
        x: 18
        y: 622
        spacing: Theme.gap
        CommandButton { width: 194; height: 84; icon: "Icon.Cross"; text: "Zero all" }
        CommandButton { width: 194; height: 84; icon: "Icon.Halve"; text: "Halve all" }
        CommandButton { width: 194; height: 84; icon: "Icon.Reset"; text: "Reset all" }
        CommandButton { width: 194; height: 84; icon: "Icon.Undo"; text: "Undo" }
        CommandButton { width: 404; primary: true; icon: "Icon.Add"; text: "Take value" }
    }
}
