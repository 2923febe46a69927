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
    firstField: vm.Text === "" && !vm.IsLocked ? box : null
    implicitWidth: 720
    implicitHeight: 240 + left.height
    buttons: [done]

    ButtonInfo {
        id: done
        name: "done"
        text: qsTrId("AlertDialog_Buttons_Ok")
        icon: "Icon.Ok"
        command: root.vm.RequestCloseCommand
    }
    // Qt's TextArea would take a click at the first letter for the third of three, and select the paragraph.
    TextEdit {
        id: box
        objectName: "CommentTextBox"
        width: parent.width
        height: 232
        padding: 18
        clip: true
        activeFocusOnTab: true
        readOnly: root.vm.IsLocked
        text: root.vm.Text
        wrapMode: TextEdit.Wrap
        color: Theme.ink
        selectionColor: Theme.softActive
        selectedTextColor: Theme.ink
        font.family: Theme.textFont
        font.pixelSize: Theme.bodyText
        GM.path: "./text"
        onTextChanged: {
            // Excess text is removed at the position where it was typed.
            if (length > root.vm.MaxChars)
                remove(cursorPosition - length + root.vm.MaxChars, cursorPosition);
            else
                root.vm.Text = text;
        }

        Rectangle {
            z: -1
            anchors.fill: parent
            radius: Theme.buttonRadius
            color: Theme.page
            border.width: box.activeFocus ? 3 : 1
            border.color: box.activeFocus ? Theme.active : Theme.sand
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
