import QtQuick
import QtQuick.Layouts
import Orvo.Framework
import Orvo.Service

ServicePageView {
    id: root
    required property OrvoRudSetupVM vm
    title: qsTrId("Service_OrvoRudSetup")
    backCommand: vm.BackCommand

    Card {
        Layout.fillWidth: true
        Layout.preferredHeight: rows.height + 2 * Theme.step

        Column {
            id: rows
            x: 1
            y: Theme.step
            width: parent.width - 2

            ListRow {
                width: parent.width
                text: qsTrId("Service_Setup_Permission")
                detail: qsTrId("Service_Setup_Permission_Detail")
                command: root.vm.SetPermissionForDoNotDisturbCommand

                Icon {
                    icon: "Icon.Chevron.Right"
                    color: Theme.soft
                }
            }
            ListRow {
                id: doNotDisturb
                width: parent.width
                implicitHeight: 76
                separated: false
                text: qsTrId("Service_Setup_DoNotDisturb")
                command: root.vm.SetDoNotDisturbCommand
                parameter: root.vm.IsDoNotDisturbEnabled ? "false" : "true"

                ToggleSwitch {
                    checked: root.vm.IsDoNotDisturbEnabled
                    command: doNotDisturb.command
                    parameter: doNotDisturb.parameter
                }
            }
        }
    }
    Item {
        Layout.fillHeight: true
    }
}
