import QtQuick
import Orvo.App
import Orvo.Framework

// One property of one device: what it is now, and what it should become.
Card {
    id: root
    required property PropertyReadWrite vm

    Column {
        x: Theme.edge
        y: Theme.edge
        width: parent.width - 2 * x
        spacing: Theme.touchGap

        TextInputField {
            width: parent.width
            mask: TextInputField.Integer
            text: root.vm.Serial
            onEdited: text => root.vm.Serial = Number(text)
        }
        TextInputField {
            width: parent.width
            text: root.vm.Property
            onEdited: text => root.vm.Property = text
        }
        NumberText {
            height: 72
            value: root.vm.Value === "" ? "---" : root.vm.Value
        }
        Row {
            spacing: Theme.touchGap
            CommandButton {
                text: qsTrId("Developer_Read")
                command: root.vm.ReadCommand
            }
            CommandButton {
                text: qsTrId("Developer_Repeat")
                selected: root.vm.IsRepeating
                onClicked: root.vm.IsRepeating = !root.vm.IsRepeating
            }
        }
        SegmentedSwitch {
            width: parent.width
            options: root.vm.WritableTypes
            currentIndex: root.vm.TypeIndex
            onChosen: index => root.vm.Type = root.vm.WritableTypes[index]
        }
        TextInputField {
            width: parent.width
            placeholderText: qsTrId("Developer_NewValue")
            text: root.vm.NewValue
            onEdited: text => root.vm.NewValue = text
        }
        CommandButton {
            text: qsTrId("Developer_Write")
            command: root.vm.WriteCommand
        }
    }
}
