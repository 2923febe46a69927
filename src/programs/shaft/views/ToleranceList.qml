pragma ComponentBehavior: Bound
import QtQuick
import QtQuick.Layouts
import Orvo.Framework
import Orvo.Shaft

// The tolerance tables of a coupling, and the limits of the selected one.
ColumnLayout {
    id: root

    required property ToleranceListVM vm

    GM.path: "tolerances"
    spacing: Theme.step

    ListRow {
        Layout.fillWidth: true
        Layout.preferredHeight: 64
        enabled: root.vm.IsValid || root.vm.Enabled
        text: qsTrId("Shaft_Tolerance_Use")
        detail: enabled ? "" : qsTrId("Shaft_Tolerance_NeedsSpeed")
        onClicked: root.vm.Enabled = !root.vm.Enabled
        ToggleSwitch {
            checked: root.vm.Enabled
            onToggled: checked => root.vm.Enabled = checked
            GM.path: "tolerances/enabled"
        }
    }
    ListView {
        id: tables
        Layout.fillWidth: true
        Layout.fillHeight: true
        clip: true
        boundsBehavior: Flickable.StopAtBounds
        model: root.vm.ToleranceTables
        delegate: ListRow {
            id: row
            required property ShaftCouplingToleranceTableVM modelData
            required property int index
            width: tables.width
            height: 64
            text: modelData.Name
            icon: selected ? "Icon.Radio.On" : "Icon.Radio.Off"
            selected: modelData.IsSelected
            onSelectedChanged: if (selected) tables.positionViewAtIndex(index, ListView.Contain)
            onClicked: root.vm.SelectedToleranceTable = modelData

            IconButton {
                visible: row.modelData.CanBeDeleted
                icon: "Icon.Delete"
                text: qsTrId("Shaft_Tolerance_Remove_Tolerance_Title")
                command: root.vm.DeleteCustomToleranceCommand
                parameter: row.modelData
            }
        }
    }
    VmLoader {
        Layout.fillWidth: true
        Layout.bottomMargin: Theme.step
        vm: root.vm.SelectedToleranceTable
    }
    CommandButton {
        Layout.fillWidth: true
        Layout.preferredHeight: Theme.touch
        icon: "Icon.Add"
        text: qsTrId("Shaft_Tolerance_Add")
        command: root.vm.AddCustomToleranceCommand
    }
}
