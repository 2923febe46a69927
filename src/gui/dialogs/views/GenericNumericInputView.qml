import QtQuick
import Orvo.Framework
import Orvo.Dialogs

PopupView {
    id: root

    required property GenericNumericInput vm

    header: vm.Title
    contentMargin: 24
    implicitWidth: 376
    implicitHeight: 460
    buttons: [submit]

    ButtonInfo {
        id: submit
        text: root.vm.SubmitText
        icon: "Icon.Ok"
        command: root.vm.SubmitCommand
        parameter: field.realValue
    }
    NumberPad {
        anchors.fill: parent
        field: InputFieldBase {
            id: field
            quantity: Enum.Quantity.Number
            classification: Enum.Classification.Large
        }
    }
}
