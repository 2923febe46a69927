import QtQuick
import QtQuick.Layouts
import Orvo.Framework
import Orvo.Service

ServicePageView {
    id: root
    required property BatteryCalibrationVM vm
    title: qsTrId("Service_BatteryCalibration")
    backCommand: vm.BackCommand

    Card {
        Layout.fillWidth: true
        Layout.fillHeight: true

        ServiceNote {
            id: note
            text: qsTrId(root.vm.Percent < 0 ? "Service_Battery_None" : "Service_Battery_Instruction")
        }
        Row {
            anchors.horizontalCenter: parent.horizontalCenter
            anchors.bottom: note.top
            anchors.bottomMargin: 2 * Theme.gap
            visible: root.vm.Percent >= 0
            spacing: Theme.gap

            Icon {
                anchors.verticalCenter: parent.verticalCenter
                icon: root.vm.IsCharging ? "Icon.Battery.Charging" : "Icon.Battery"
                size: Theme.valueText
            }
            NumberText {
                value: root.vm.Percent
                unit: "%"
            }
        }
    }
}
