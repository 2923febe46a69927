import QtQuick
import Orvo.Framework
import Orvo.Programs

// The name to store under. Characters that are not allowed are replaced or removed as they are typed.
Column {
    id: root

    required property NamingDialogVM vm
    readonly property Item input: field

    spacing: Theme.step

    PlainText {
        text: qsTrId("NameField_Name")
        color: Theme.soft
        font.pixelSize: Theme.labelText
    }
    TextInputField {
        id: field
        width: root.width
        text: root.vm.Name
        onEdited: typed => {
            const behindCursor = typed.length - cursorPosition;
            root.vm.Name = typed;
            text = Qt.binding(() => root.vm.Name);
            if (text !== typed)
                cursorPosition = text.length - behindCursor;
        }
        onPreeditTextChanged: root.vm.IsComposing = preeditText !== ""
        isSuggested: true
        GM.path: "./name"
    }
}
