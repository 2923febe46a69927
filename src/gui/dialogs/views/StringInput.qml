import QtQuick
import Orvo.Framework
import Orvo.Dialogs

Item {
    id: root

    required property StringInputVM vm

    TextInputField {
        width: parent.width
        text: root.vm.Input
        isSuggested: root.vm.IsProposed
        onEdited: text => root.vm.Input = text
    }
}
