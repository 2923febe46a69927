pragma ComponentBehavior: Bound
import QtQuick
import QtQuick.Layouts
import Orvo.Framework
import Orvo.Controls
import Orvo.Straightness

MeasurementPageBase {
    id: root

    required property BoreCenterMeasurementPageVM vm

    page: vm
    isTableEnabled: vm.ResultTableEnabled
    nextRow: vm.NextRow
    clearText: qsTrId("BoreCenter_MeasurementPage_Clear")
    cards: [
        LayoutRepeater {
            model: root.vm.Slots
            LiveDeviceSlot {
                required property LiveDeviceSlotVM modelData

                Layout.fillWidth: true
                Layout.fillHeight: true
                vm: modelData
            }
        },
        BoreReadings {
            Layout.preferredWidth: root.column
            Layout.fillHeight: true
            vm: root.vm
        }
    ]
    moreActions: [
        PageAction {
            icon: "Icon.Remove"
            text: qsTrId("BoreCenter_MeasurementPage_Remove")
            command: root.vm.RemoveValueCommand
        },
        PageAction {
            // Hidden in favour of the message that says why no value can be taken.
            visible: root.vm.IsComplete && (root.vm.CanTakeValue || root.vm.Message === "")
            icon: "Icon.Add"
            text: qsTrId("Values_TakeValue")
            command: root.vm.TakeValueCommand
        }
    ]
}
