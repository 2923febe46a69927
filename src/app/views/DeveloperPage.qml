pragma ComponentBehavior: Bound
import QtQuick
import Orvo.App
import Orvo.Dialogs
import Orvo.Framework

PopupView {
    id: root
    required property DeveloperVM vm

    header: qsTrId("Developer_Title")
    horizontalWindowAlignment: 0
    verticalWindowAlignment: 0

    component Values: Column {
        id: values
        property string title
        property alias model: rows.model

        width: parent.width
        visible: rows.count > 0

        PlainText {
            x: Theme.edge
            height: 44
            verticalAlignment: Text.AlignBottom
            text: values.title
            color: Theme.soft
            font.pixelSize: Theme.labelText
        }
        Repeater {
            id: rows
            ListRow {
                id: row
                required property DeveloperValueVM modelData
                width: values.width
                text: modelData.Name
                detail: modelData.Range

                ToggleSwitch {
                    visible: row.modelData.IsSwitch
                    checked: row.modelData.Value !== 0
                    onToggled: checked => row.modelData.Value = checked ? 1 : 0
                }
                TextInputField {
                    visible: !row.modelData.IsSwitch
                    width: 140
                    mask: TextInputField.Decimal
                    negatable: true
                    text: row.modelData.Value
                    onEditingFinished: row.modelData.Value = Number(text)
                }
            }
        }
    }

    PropertyPanel {
        id: panel
        x: Theme.edge
        y: Theme.edge
        width: (parent.width - 2 * Theme.edge - Theme.gap) / 2
        height: parent.height - 2 * Theme.edge
        vm: root.vm.Panel
    }
    Row {
        x: 2 * Theme.edge
        anchors.bottom: panel.bottom
        anchors.bottomMargin: Theme.edge
        Repeater {
            model: [root.vm.LoggerS, root.vm.LoggerM]
            PlainText {
                required property GUILogger modelData
                width: (panel.width - 2 * Theme.edge) / 2
                text: modelData.Text
                color: Theme.soft
                font.pixelSize: Theme.smallText
            }
        }
    }
    Card {
        x: parent.width - Theme.edge - width
        y: Theme.edge
        width: (parent.width - 2 * Theme.edge - Theme.gap) / 2
        height: parent.height - 2 * Theme.edge

        Flickable {
            anchors.fill: parent
            anchors.margins: 1
            clip: true
            contentHeight: lists.height

            Column {
                id: lists
                width: parent.width
                Values {
                    title: qsTrId("Developer_DemoUnits")
                    model: root.vm.DemoValues
                }
                Values {
                    title: qsTrId("Developer_TestUnits")
                    model: root.vm.TestValues
                }
                PlainText {
                    padding: Theme.edge
                    text: qsTrId("Developer_Queues") + "\n\n" + root.vm.LoggerPubSub.Text + "\n\n" + root.vm.LoggerReqResp.Text
                    color: Theme.soft
                    font.pixelSize: Theme.smallText
                }
            }
        }
    }
}
