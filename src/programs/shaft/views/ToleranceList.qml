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
    Flickable {
        id: tables
        readonly property real rowHeight: 64
        Layout.fillWidth: true
        Layout.fillHeight: true
        contentHeight: root.vm.ToleranceTables.Count * rowHeight
        clip: true
        boundsBehavior: Flickable.StopAtBounds

        Repeater {
            model: root.vm.ToleranceTables
            ListRow {
                id: row
                required property ShaftCouplingToleranceTableVM modelData
                required property int index

                function reveal() {
                    if (selected && tables.height > 0)
                        tables.contentY = Math.min(y, Math.max(tables.contentY, y + height - tables.height));
                }

                y: index * height
                width: tables.width
                height: tables.rowHeight
                text: modelData.Name
                detail: modelData.CameWithMeasurement ? qsTrId("Shaft_Tolerance_OfMeasurement") : ""
                icon: selected ? "Icon.Radio.On" : "Icon.Radio.Off"
                selected: modelData.IsSelected
                onSelectedChanged: reveal()
                onWidthChanged: reveal()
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
