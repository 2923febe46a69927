import QtQuick
import Orvo.Framework
import Orvo.Dialogs

// A keypad as it is in the right sidebar: what is entered, the number, the keys, and how to go on.
Item {
    id: root

    required property KeyboardBase keyboard
    default property alias keys: keys.data
    readonly property bool hasNext: keyboard.target !== null && FocusManager.HasNext()

    signal negated

    implicitWidth: 440
    // Blank while it slides out: without a field, the number is gone and the keys are others.
    opacity: keyboard.target ? 1 : 0

    PlainText {
        x: 32
        y: 32
        width: parent.width - 64
        text: root.keyboard.target ? root.keyboard.target.description : ""
        font.pixelSize: FontSizes.Header3
        font.weight: Font.Medium
    }
    KeyboardDisplay {
        id: display
        x: 32
        y: 84
        width: parent.width - 64
        target: root.keyboard.target
        onNegated: root.negated()
    }
    Item {
        id: keys
        x: 32
        y: 208
        width: parent.width - 64
        height: buttons.y - y - 36
    }
    ButtonInfo {
        id: done
        text: qsTrId("Keyboard_Done")
        onClicked: Gui.CloseSidebar(Gui.Right)
    }
    ButtonInfo {
        id: next
        text: qsTrId("Keyboard_Next")
        icon: "Icon.Arrow.Forward"
        onClicked: FocusManager.Next()
    }
    ButtonList {
        id: buttons
        x: 32
        width: parent.width - 64
        anchors.bottom: parent.bottom
        anchors.bottomMargin: 36
        buttonLayout: "Horizontal"
        buttonHeight: 88
        buttons: root.keyboard.buttons.length > 0 ? root.keyboard.buttons : root.hasNext ? [next, done] : [done]
    }
}
