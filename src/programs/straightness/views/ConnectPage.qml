pragma ComponentBehavior: Bound
import QtQuick
import QtQuick.Layouts
import Orvo.Framework
import Orvo.Controls
import Orvo.Straightness

// A list of devices for each slot, and the two live views.
PageView {
    id: root

    required property ConnectPageViewModel vm

    GM.path: "connect"

    Item {
        id: area

        Layout.fillWidth: true
        Layout.fillHeight: true

        Repeater {
            model: root.vm.DeviceLists
            DeviceListCard {
                required property DeviceListWidgetVM modelData
                required property int index

                x: index * (root.column + Theme.gap)
                width: root.column
                height: area.height
                vm: modelData
                GM.path: "connect/list" + index
            }
        }
        // An enlarged view covers the lists.
        Repeater {
            model: root.vm.Slots
            LiveDeviceSlot {
                required property LiveDeviceSlotVM modelData
                required property int index

                x: area.width - width
                y: index === 0 ? 0 : area.height - height
                z: 1
                width: modelData.IsZoomed ? area.width : root.column
                height: modelData.IsZoomed ? area.height : (area.height - Theme.gap) / 2
                vm: modelData
                GM.path: "connect/live" + index
            }
        }
    }

    mainAction: MainAction {
        icon: "Icon.Measure"
        text: qsTrId("Measure")
        command: root.vm.MeasureCommand
        GM.path: "connect/measure"
    }
}
