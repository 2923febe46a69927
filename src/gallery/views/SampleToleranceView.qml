import QtQuick
import Orvo.Framework
import Orvo.Dialogs
import Orvo.Gallery

// Numeric fields in a popup.
PopupView {
    id: root
    required property SampleTolerance vm

    header: "New tolerance"
    contentMargin: 24
    implicitWidth: 592
    implicitHeight: fields.height
    buttons: [add]

    ButtonInfo {
        id: add
        text: "Add"
        icon: "Icon.Ok"
        command: root.vm.RequestCloseCommand
    }
    Grid {
        id: fields
        anchors.horizontalCenter: parent.horizontalCenter
        columns: 2
        spacing: Theme.gap

        InputField { id: first; largeInfoText: "Offset, good"; classification: Enum.Classification.Small; realValue: 0.2 }
        InputField { largeInfoText: "Offset, acceptable"; classification: Enum.Classification.Small; realValue: 0.5 }
        InputField { largeInfoText: "Gap, good"; classification: Enum.Classification.Small }
        InputField { largeInfoText: "Gap, acceptable"; classification: Enum.Classification.Small }
    }
    Timer {
        running: first.visible
        interval: 1
        onTriggered: first.forceActiveFocus()
    }
}
