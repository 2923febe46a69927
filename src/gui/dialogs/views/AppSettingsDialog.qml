pragma ComponentBehavior: Bound
import QtQuick
import Orvo.Framework
import Orvo.Dialogs

PopupView {
    id: root

    required property AppSettingsDialogVM vm

    header: vm.DialogTitle
    implicitWidth: 600
    implicitHeight: Math.min(rows.contentHeight, 480)
    buttons: [apply]

    ButtonInfo {
        id: apply
        text: qsTrId("AppSettingsDialog_Apply")
        icon: "Icon.Ok"
        command: root.vm.ApplySettings
    }
    ListView {
        id: rows
        anchors.fill: parent
        clip: true
        boundsBehavior: Flickable.StopAtBounds
        model: root.vm.Settings
        delegate: ListRow {
            id: row
            required property AppSettingVM modelData
            width: ListView.view.width
            implicitHeight: 72
            text: qsTrId("AppSettingsDialog_" + modelData.Key)
            onClicked: modelData.Value = !modelData.Value
            ToggleSwitch {
                text: row.text
                checked: row.modelData.Value
                onToggled: checked => row.modelData.Value = checked
            }
        }
    }
}
