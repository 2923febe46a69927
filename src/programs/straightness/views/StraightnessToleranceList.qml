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
        delegate: ListRow {
            id: row

            required property StraightnessToleranceVM modelData

            width: root.width
            height: list.rowHeight
            text: modelData.CanDelete ? modelData.Name : qsTrId("Straightness_Tolerance_None")
            detail: modelData.ToleranceValues === modelData.Name ? "" : modelData.ToleranceValues
            selected: modelData.Name === root.vm.SelectedName
            icon: selected ? "Icon.Radio.On" : "Icon.Radio.Off"
            command: root.vm.SetToleranceCommand
            parameter: modelData.Name

            IconButton {
                visible: row.modelData.CanDelete
                icon: "Icon.Delete"
                text: qsTrId("Straightness_Tolerance_Remove_Title")
                command: root.vm.DeleteToleranceCommand
                parameter: row.modelData.Name
            }
        }
    }
}
