pragma ComponentBehavior: Bound
import QtQuick
import QtQuick.Layouts
import Orvo.Framework
import Orvo.Service

ServicePageView {
    id: root
    required property DeviceTestBenchVM vm
    title: qsTrId("Service_DeviceTestBench")
    backCommand: vm.BackCommand

    tools: CommandButton {
        height: Theme.touch
        primary: root.vm.DeviceName === ""
        textSize: Theme.bodyText
        icon: "Icon.Bluetooth"
        text: primary ? qsTrId("DeviceList_Title") : root.vm.DeviceName
        command: root.vm.SelectDeviceCommand
        GM.path: "service/select"
    }

    Item {
        Layout.fillWidth: true
        Layout.fillHeight: true

        ServiceNote {
            visible: root.vm.Panels.Count === 0
            text: qsTrId("Service_Bench_NoDevice")
        }
        Flickable {
            anchors.fill: parent
            contentHeight: panels.height
            clip: true
            boundsBehavior: Flickable.StopAtBounds
            GM.path: "service/panels"

            Flow {
                id: panels
                width: parent.width
                spacing: Theme.gap

                Repeater {
                    model: root.vm.Panels
                    Card {
                        id: panel
                        required property FunctionPanelVM modelData
                        width: Math.floor((panels.width - Theme.gap) / 2)
                        height: rows.height + Theme.step
                        GM.path: "service/" + modelData.Name

                        Column {
                            id: rows
                            x: 1
                            width: parent.width - 2

                            PlainText {
                                x: 18
                                height: 56
                                verticalAlignment: Text.AlignVCenter
                                text: qsTrId("Service_Function_" + panel.modelData.Name)
                                font.weight: Font.Medium
                            }
                            Repeater {
                                model: panel.modelData.Rows
                                ServiceRowView {
                                    width: rows.width
                                }
                            }
                        }
                    }
                }
            }
        }
    }
}
