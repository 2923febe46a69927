import QtQuick
import Orvo.Framework
import Orvo.Dialogs
import Orvo.Programs

// A short text over several lines. The system's keyboard opens at once when the text is empty.
PopupView {
    id: root

    required property TextNoteVM vm

    header: qsTrId(vm.Title)
    windowMargin: Theme.edge
    contentMargin: 24
    // At the top, above the system's keyboard.
    verticalWindowAlignment: Qt.AlignTop
    firstField: vm.Text === "" && !vm.IsLocked ? box.input : null
    implicitWidth: 720
    implicitHeight: box.height + 8 + left.height
    buttons: [done]

    ButtonInfo {
        id: done
        name: "done"
        text: qsTrId("AlertDialog_Buttons_Ok")
        icon: "Icon.Ok"
        command: root.vm.RequestCloseCommand
    }
    TextBox {
        id: box
        width: parent.width
        height: 157
        path: "./text"
        readOnly: root.vm.IsLocked
        text: root.vm.Text
        onTextChanged: {
            // Excess text is removed at the position where it was typed.
            const excess = input.length - root.vm.MaxChars;
            if (excess > 0)
                input.remove(input.cursorPosition - excess, input.cursorPosition);
            else
                root.vm.Text = text;
        }
    }
    PlainText {
        id: left
        anchors.right: parent.right
        anchors.bottom: parent.bottom
        text: root.vm.IsLocked ? qsTrId("Notes_IsLocked") : qsTrId("Notes_CharsLeft").replace("{0}", root.vm.CharsLeft)
        color: Theme.soft
        font.pixelSize: Theme.labelText
    }
}
