pragma ComponentBehavior: Bound
import QtQuick
import QtQuick.Layouts
import Orvo.Framework
import Orvo.Service

ServicePageView {
    id: root
    required property ServiceMenuVM vm
    title: qsTrId("Service")
    backCommand: vm.BackCommand

    component Tool: ListRow {
        required property string name
        Layout.fillWidth: true
        text: qsTrId("Service_" + name)
        detail: qsTrId("Service_" + name + "_Detail")
        command: root.vm.StartServiceProgramCommand
        parameter: name
        GM.path: "service/" + name

        Icon {
            icon: "Icon.Chevron.Right"
            color: Theme.soft
        }
    }

    Card {
        Layout.fillWidth: true
        Layout.preferredHeight: tools.height + 2 * Theme.step

        ColumnLayout {
            id: tools
            x: 1
            y: Theme.step
            width: parent.width - 2
            spacing: 0

            Tool { name: "DetectorCalibration"; icon: "Icon.Prepare" }
            Tool { name: "TestBench"; icon: "Icon.Shaft.Result.Table" }
            Tool { name: "DeviceTestBench"; icon: "Icon.Measure" }
            Tool { name: "AdvertisingGraph"; icon: "Icon.Bluetooth" }
            Tool { name: "BatteryCalibration"; icon: "Icon.Battery" }
            Tool { name: "OrvoRudSetup"; icon: "Icon.Settings"; visible: root.vm.IsOrvoRud }
            Tool { name: "Platform"; icon: "Icon.Source.Local"; separated: false }
        }
    }
    Item {
        Layout.fillHeight: true
    }
}
