import QtQuick
import Orvo.Programs
import Orvo.Trend

Item {
    id: root

    required property TremoraProgram vm

    ProgramView {
        anchors.fill: parent
        vm: root.vm
        menuItemsEnabled: root.vm.HamburgerMenuItemsEnabled
    }
}
