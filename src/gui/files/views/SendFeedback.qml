pragma ComponentBehavior: Bound
import QtQuick
import Orvo.Framework
import Orvo.Dialogs
import Orvo.Files

PopupView {
    id: root

    required property SendFeedbackVM vm

    header: qsTrId("Settings_SendFeedback_Question")
    contentMargin: 24
    implicitWidth: 592
    implicitHeight: choices.height
    buttons: [next]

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

        Repeater {
            model: root.vm.Types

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
