pragma ComponentBehavior: Bound
import QtQuick
import Orvo.Framework
import Orvo.Dialogs

// The digits, the decimal point where the field allows one, and erase.
Grid {
    id: root

    required property NumericKeyboard keyboard
    readonly property InputFieldBase target: keyboard.target
    readonly property real keyWidth: (width - 2 * spacing) / 3
    readonly property real keyHeight: (height - 3 * spacing) / 4

    columns: 3
    // Makes the width of three keys in the sidebar a whole number.
    spacing: 11

    Repeater {
        model: ["1", "2", "3", "4", "5", "6", "7", "8", "9"]
        KeyboardKey {
            required property string modelData
            width: root.keyWidth
            height: root.keyHeight
            text: modelData
            keys: modelData
            onClicked: root.keyboard.AddDigit(modelData)
        }
    }
    Item {
        width: root.keyWidth
        height: root.keyHeight

        // The point of a keyboard ends a whole number, too. A finger can't hit this.
        MouseArea {
            width: 1
            height: 1
            ButtonProperties.bindToKey: point.keys
            onClicked: root.keyboard.Dot()
        }
        KeyboardKey {
            id: point
            anchors.fill: parent
            visible: root.target !== null && root.target.decimalMark
            text: "."
            keys: "., ,, \u066B" // the last one is Arabic
            onClicked: root.keyboard.Dot()
        }
    }
    KeyboardKey {
        width: root.keyWidth
        height: root.keyHeight
        text: "0"
        keys: "0"
        onClicked: root.keyboard.AddDigit("0")
    }
    KeyboardKey {
        width: root.keyWidth
        height: root.keyHeight
        text: qsTrId("Keyboard_Erase")
        icon: "Icon.Backspace"
        keys: "Backspace"
        autoRepeat: true
        onClicked: root.keyboard.Erase()
    }
}
