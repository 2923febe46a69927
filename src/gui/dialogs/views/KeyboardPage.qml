import QtQuick
import Orvo.Framework
import Orvo.Dialogs

// A keypad in the right sidebar: the name of the field, the number, the keys and the buttons.
Item {
    id: root

    required property KeyboardBase keyboard
    default property alias keys: keys.data
    // The main menu can finish the measurement while the keypad is open.
    readonly property bool canType: keyboard.target !== null && keyboard.target.enabled
    readonly property bool hasNext: keyboard.target !== null && FocusManager.HasNext()

    signal negated

    implicitWidth: 440
    // Hidden while the sidebar slides out: without a field there is no number, and the keys change.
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
        enabled: root.canType
        target: root.keyboard.target
        onNegated: root.negated()
    }
    Item {
        id: keys
        enabled: root.canType
        x: 32
        y: 208
        width: parent.width - 64
        height: buttons.y - y - 36
    }
    KeypadButtons {
        id: usual
        next.onClicked: FocusManager.Next()
    }
    ButtonList {
        id: buttons
        x: 32
        width: parent.width - 64
        anchors.bottom: parent.bottom
        anchors.bottomMargin: 36
        buttonLayout: "Horizontal"
        buttonHeight: 88
        backIndex: count - 1
        buttons: root.keyboard.buttons.length > 0 ? root.keyboard.buttons : root.hasNext ? [usual.next, usual.done] : [usual.done]
    }
}
