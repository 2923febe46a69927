pragma ComponentBehavior: Bound
import QtQuick
import Orvo.Framework
import Orvo.Dialogs
import Orvo.Files

PopupView {
    id: root

    required property SendFeedbackVM vm

    header: qsTrId(vm.IsEmailSetUp ? "Settings_SendFeedback_Question" : "Settings_System_SendLogs")
    contentMargin: 24
    implicitWidth: 592
    implicitHeight: choices.height
    buttons: vm.IsEmailSetUp ? [next] : []

    ButtonInfo {
        id: next
        name: "next"
        text: qsTrId("Settings_SendFeedback_Next")
        icon: "Icon.Arrow.Forward"
        command: root.vm.NextCommand
    }
    Column {
        id: choices
        width: parent.width

        PlainText {
            width: parent.width
            visible: !root.vm.IsEmailSetUp
            text: qsTrId("EmailDialog_NotSetUp")
            wrapMode: Text.Wrap
        }
        Repeater {
            model: root.vm.IsEmailSetUp ? root.vm.Types : []

            ListRow {
                required property string modelData
                width: choices.width
                selected: root.vm.Type === modelData
                icon: selected ? "Icon.Radio.On" : "Icon.Radio.Off"
                text: qsTrId("Settings_SendFeedback_Type_" + modelData)
                command: root.vm.SelectIssueCommand
                parameter: modelData
            }
        }
    }
}
