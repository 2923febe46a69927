import QtQuick
import QtQuick.Layouts
import Orvo.Framework
import Orvo.Service

ServicePageView {
    id: root
    required property PlatformVM vm
    title: qsTrId("Service_Platform")
    backCommand: vm.BackCommand

    Card {
        Layout.fillWidth: true
        Layout.fillHeight: true

        ServiceTable {
            model: root.vm.Items
        }
        ServiceNote {
            visible: root.vm.Items.Count === 0
            text: Converters.StringFormat(qsTrId("Service_Platform_Empty"), root.vm.Folder)
        }
    }
    mainAction: MainAction {
        enabled: root.vm.Items.Count > 0
        icon: "Icon.Reset"
        text: qsTrId("Service_Platform_Update")
        command: root.vm.UpdateCommand
    }
}
