pragma ComponentBehavior: Bound
import QtQuick
import Orvo.Framework
import Orvo.Dialogs
import Orvo.Trend

PopupView {
    id: root

    required property MachineConditionDialogVM vm

    header: qsTrId("Tremora_MachineCondition")
    contentMargin: 24
    implicitWidth: 520
    implicitHeight: choices.implicitHeight
    buttons: Gui.IsEditable ? [save] : []

    ButtonInfo {
        id: save
        name: "save"
        text: qsTrId("CreateTemplateDialog_Save")
        icon: "Icon.Save"
        command: root.vm.SaveMachineConditionCommand
    }
    Column {
        id: choices
        width: parent.width
        spacing: Theme.touchGap

        Repeater {
            model: ["OfflineToRunning", "RunningToOffline", "NotSpecified"]
            CommandButton {
                required property string modelData
                width: choices.width
                height: 72
                enabled: Gui.IsEditable
                selected: modelData === root.vm.CurrentMachineCondition
                icon: selected ? "Icon.Ok" : ""
                text: qsTrId("Tremora_MachineCondition_" + modelData)
                command: root.vm.ChangeStartConditionCommand
                parameter: modelData
            }
        }
    }
}
