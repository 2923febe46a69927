pragma ComponentBehavior: Bound
import QtQuick
import QtQuick.Layouts
import Orvo.Controls
import Orvo.Straightness

MeasurementPageBase {
    id: root

    required property StraightnessMeasurementPageVM vm

    page: vm
    clearText: qsTrId("Straightness_MeasurementPage_Clear")
    cards: Repeater {
        model: root.vm.Slots
        LiveDeviceSlot {
            required property LiveDeviceSlotVM modelData

            Layout.fillWidth: true
            Layout.fillHeight: true
            vm: modelData
        }
    }
}
