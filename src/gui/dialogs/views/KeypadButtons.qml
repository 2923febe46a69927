import QtQuick
import Orvo.Framework
import Orvo.Dialogs

// "Next" and "Done" for the keypads of a page, which says what "Next" does:
// KeypadButtons { id: keypad; next.command: root.vm.NextFocusCommand }   Focus.responder: keypad.nextAndClose
QtObject {
    id: root

    readonly property ButtonInfo next: ButtonInfo {
        text: qsTrId("Keyboard_Next")
        icon: "Icon.Arrow.Forward"
    }
    readonly property ButtonInfo done: ButtonInfo {
        text: qsTrId("Keyboard_Done")
        onClicked: Gui.CloseSidebar(Gui.Right)
    }
    readonly property NumericKeyboardResponder nextAndClose: NumericKeyboardResponder { buttons: [root.next, root.done] }
    // For the last field.
    readonly property NumericKeyboardResponder closeOnly: NumericKeyboardResponder { buttons: [root.done] }
    // For a view model that chooses.
    readonly property var responders: ({
        NextAndCloseNumericKeyboardResponder: nextAndClose,
        CloseNumericKeyboardResponder: closeOnly
    })
}
