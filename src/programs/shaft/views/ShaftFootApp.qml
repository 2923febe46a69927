import QtQuick
import Orvo.Framework
import Orvo.Controls
import Orvo.Programs
import Orvo.Shaft

// The shaft program, with its own entries in the menu.
Item {
    id: root

    required property ShaftProgram vm

    GM.path: "root/shaft"

    ProgramView {
        anchors.fill: parent
        vm: root.vm
    }
    MenuCommand {
        item: "gap"
        sortPriority: 5
        visible: root.vm.ShowGapVisibile
        text: root.vm.ShowGap ? qsTrId("Shaft_HideGap") : qsTrId("Shaft_ShowGap")
        icon: "Icon.Diameter"
        command: root.vm.ToggleGapCommand
    }
    MenuCommand {
        item: "guide"
        sortPriority: 6
        visible: root.vm.AdjustmentGuideIsAvailable
        text: qsTrId("AdjustmentGuide_Title")
        icon: "Icon.Shim"
        command: root.vm.AdjustmentGuideCommand
    }
}
