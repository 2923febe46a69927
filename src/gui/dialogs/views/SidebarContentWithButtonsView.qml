import QtQuick
import Orvo.Framework
import Orvo.Dialogs

Item {
    id: root

    required property SidebarContentWithButtons vm

    implicitWidth: content.implicitWidth

    VmLoader {
        id: content
        width: parent.width
        height: buttons.y - 36
        vm: root.vm.SubContent
    }
    ButtonList {
        id: buttons
        x: 32
        width: parent.width - 64
        anchors.bottom: parent.bottom
        anchors.bottomMargin: 36
        buttons: root.vm.Buttons
        backIndex: count - 1
    }
}
