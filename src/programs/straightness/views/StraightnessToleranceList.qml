pragma ComponentBehavior: Bound
import QtQuick
import Orvo.Framework
import Orvo.Dialogs
import Orvo.Straightness

PopupView {
    id: root

    required property StraightnessToleranceListVM vm

    header: qsTrId("Straightness_Tolerance")
    implicitWidth: 640
    implicitHeight: 420
    buttonLayout: "Horizontal"
    buttons: [done, add]

    ButtonInfo {
        id: done
        text: qsTrId("Keyboard_Done")
        icon: "Icon.Ok"
        command: root.vm.RequestCloseCommand
    }
    ButtonInfo {
        id: add
        text: qsTrId("Straightness_Tolerance_Add")
        icon: "Icon.Add"
        command: root.vm.CreateNewToleranceCommand
    }
    RowList {
        id: list
        anchors { left: parent.left; right: parent.right; top: parent.top }
        room: parent.height - Theme.gap
        rowHeight: 76
        model: root.vm.Tolerances
        currentIndex: root.vm.SelectedIndex // keeps that row in view
        delegate: ListRow {
            id: row

            // Null for a deleted tolerance, whose row stays while a dialog covers the list.
            required property StraightnessToleranceVM modelData
            readonly property bool canDelete: modelData?.CanDelete ?? false
            readonly property string name: modelData?.Name ?? ""
            readonly property string values: modelData?.ToleranceValues ?? ""

            width: root.width
            height: list.rowHeight
            text: canDelete ? name : qsTrId("Straightness_Tolerance_None")
            detail: values === name ? "" : values
            selected: name === root.vm.SelectedName
            icon: selected ? "Icon.Radio.On" : "Icon.Radio.Off"
            command: root.vm.SetToleranceCommand
            parameter: name

            IconButton {
                visible: row.canDelete
                icon: "Icon.Delete"
                text: qsTrId("Straightness_Tolerance_Remove_Title")
                command: root.vm.DeleteToleranceCommand
                parameter: row.name
            }
        }
    }
}
