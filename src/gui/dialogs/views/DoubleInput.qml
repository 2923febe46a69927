import QtQuick
import Orvo.Dialogs

NumberPad {
    id: root

    required property DoubleInputVM vm

    field: InputFieldBase {
        quantity: root.vm.Quantity
        classification: root.vm.Classification
        realValue: root.vm.Number
        onRealValueChanged: root.vm.Number = realValue
    }
}
