import QtQuick
import Orvo.Framework
import Orvo.Programs

// The running program: its current page.
Item {
    id: root
    required property ProgramBase vm

    VmLoader {
        anchors.fill: parent
        vm: root.vm.CurrentVM
    }
}
