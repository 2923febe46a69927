import QtQuick
import Orvo.Framework
import Orvo.Service

Item {
    id: root
    required property ServiceProgram vm
    GM.path: "service"

    VmLoader {
        anchors.fill: parent
        vm: root.vm.CurrentVM
    }
}
