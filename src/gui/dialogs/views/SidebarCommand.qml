import QtQuick
import Orvo.Framework
import Orvo.Dialogs

Item {
    id: root

    required property SidebarCommandVM vm

    CommandButton {
        width: parent.width
        height: 88
        icon: root.vm.Icon
        text: qsTrId(root.vm.Title)
        command: root.vm.Command
    }
}
