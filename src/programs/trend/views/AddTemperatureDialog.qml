import QtQuick
import QtQuick.Layouts
import Orvo.Framework
import Orvo.Dialogs
import Orvo.Trend

PopupView {
    id: root

    required property AddTemperatureDialogVM vm

    component Temperature: InputField {
        Layout.fillWidth: true
        Layout.preferredWidth: 1
        quantity: Enum.Quantity.Temperature
        negatable: true
        fill: Theme.page
        enabled: Gui.IsEditable
        opacity: 1
    }

    GM.path: "temperature"
    header: qsTrId("Tremora_Temperature")
    contentMargin: 24
    implicitWidth: 520
    implicitHeight: fields.implicitHeight
    buttons: Gui.IsEditable ? [save] : []

    ButtonInfo {
        id: save
        name: "save"
        text: qsTrId("CreateTemplateDialog_Save")
        icon: "Icon.Save"
        command: root.vm.AddTemperatureCommand
    }
    RowLayout {
        id: fields
        width: parent.width
        spacing: Theme.gap

        Temperature {
            largeInfoText: qsTrId("Tremora_StartTemperature")
            realValue: root.vm.StartTemperature
            onRealValueChanged: root.vm.StartTemperature = realValue
            Focus.priority: 1
            GM.path: "temperature/start"
        }
        Temperature {
            largeInfoText: qsTrId("Tremora_StopTemperature")
            realValue: root.vm.StopTemperature
            onRealValueChanged: root.vm.StopTemperature = realValue
            Focus.priority: 2
            GM.path: "temperature/stop"
        }
    }
}
