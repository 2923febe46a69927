import QtQuick
import Orvo.Framework
import Orvo.Straightness

// The measurement's tolerance; a tap opens the list.
Card {
    id: root

    required property StraightnessToleranceListVM vm

    implicitHeight: Theme.barHeight

    ListRow {
        anchors.fill: parent
        enabled: root.vm.CanSetTolerance
        separated: false
        icon: "Icon.Tolerance"
        text: root.vm.SelectedName === "" ? qsTrId("Straightness_Tolerance_None") : root.vm.SelectedName === root.vm.SelectedValues ? qsTrId("Straightness_Tolerance") : root.vm.SelectedName
        detail: root.vm.SelectedValues
        command: root.vm.OpenToleranceListCommand
        GM.path: "straightness/tolerance"

        Icon {
            visible: root.vm.CanSetTolerance
            icon: "Icon.Chevron.Right"
        }
    }
}
