pragma ComponentBehavior: Bound
import QtQuick
import QtQuick.Layouts
import Orvo.Framework
import Orvo.Dialogs
import Orvo.Service

Item {
    id: root
    required property ServiceRow modelData

    implicitHeight: Math.max(line.implicitHeight + Theme.touchGap, 40)

    Hairline { color: Theme.page }
    RowLayout {
        id: line
        x: 18
        width: parent.width - 36
        anchors.verticalCenter: parent.verticalCenter
        spacing: Theme.touchGap

        PlainText {
            Layout.preferredWidth: root.width * 0.33
            text: root.modelData.Name
            color: Theme.soft
            font.pixelSize: Theme.labelText
        }
        PlainText {
            Layout.fillWidth: true
            text: root.modelData.Value
            wrapMode: Text.Wrap
            font.pixelSize: Theme.labelText
            font.weight: Font.Medium
        }
        LayoutRepeater {
            model: root.modelData.Buttons
            CommandButton {
                required property ButtonInfo modelData
                Layout.preferredHeight: Theme.touch
                text: modelData.text
                textSize: Theme.labelText
                command: modelData.command
                GM.path: "./" + modelData.name
            }
        }
    }
}
