pragma ComponentBehavior: Bound
import QtQuick
import QtQuick.Layouts
import Orvo.Framework
import Orvo.Controls
import Orvo.Straightness

MeasurementPageBase {
    id: root

    required property StraightnessMeasurementPageVM vm

    page: vm
    showsMoreActions: vm.IsComplete
    clearText: qsTrId("Straightness_MeasurementPage_Clear")
    cards: LayoutRepeater {
        model: root.vm.Slots
        LiveDeviceSlot {
            required property LiveDeviceSlotVM modelData

            Layout.fillWidth: true
            Layout.fillHeight: true
            vm: modelData
        }
    }
    moreActions: PageAction {
        icon: "Icon.Reset"
        text: qsTrId("Straightness_MeasurementPage_Again")
        command: root.vm.TakeValueCommand
    }
}
