import QtQuick
import Orvo.Dialogs

KeyboardPage {
    id: root

    required property NumericKeyboard vm

    keyboard: vm
    onNegated: vm.Negate()

    NumericKeys {
        anchors.fill: parent
        keyboard: root.vm
    }
}
