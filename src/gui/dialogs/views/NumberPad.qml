import QtQuick
import Orvo.Framework
import Orvo.Dialogs

// A field with the keypad that belongs to it alone.
Item {
    id: root

    property InputFieldBase field: null

    NumericKeyboard {
        id: keyboard
        target: root.field
    }
    KeyboardDisplay {
        width: parent.width
        target: root.field
        onNegated: keyboard.Negate()
    }
    NumericKeys {
        y: 124
        width: parent.width
        height: parent.height - y
        keyboard: keyboard
    }
}
