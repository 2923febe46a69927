pragma ComponentBehavior: Bound
import QtQuick
import QtQuick.Layouts
import Orvo.Framework
import Orvo.Dialogs
import Orvo.Belt

// The angles to choose from. The keypad takes their place while the user adds one.
Item {
    id: root

    required property PulvoToleranceViewVM vm
    property bool isAdding: false

    ColumnLayout {
        anchors.fill: parent
        visible: !root.isAdding
        spacing: Theme.touchGap

        RowLayout {
            PlainText {
                Layout.fillWidth: true
                text: qsTrId("Pulvo_Tolerances_Use")
            }
            ToggleSwitch {
                enabled: Gui.IsEditable
                checked: root.vm.IsOn
                command: root.vm.ToggleCommand
                GM.path: "prepare/tolerance-on"
            }
        }
        GridView {
            id: grid
            Layout.fillWidth: true
            Layout.fillHeight: true
            Layout.rightMargin: -Theme.touchGap
            clip: true
            boundsBehavior: Flickable.StopAtBounds
            cellWidth: Math.floor(width / 3)
            cellHeight: 64 + Theme.touchGap
            model: root.vm.ToleranceVms

            delegate: CommandButton {
                id: row
                required property ToleranceRowItemVM modelData

                width: grid.cellWidth - Theme.touchGap
                enabled: Gui.IsEditable
                text: Units.Current.Angle(modelData.Angle, Enum.Classification.Degree2D) + "°"
                fill: modelData.IsSelected && root.vm.IsOn ? Theme.active : Theme.sand
                command: root.vm.SelectCommand
                parameter: modelData

                Rectangle {
                    anchors.fill: parent
                    visible: row.modelData.IsSelectedAndDisabled
                    radius: Theme.buttonRadius
                    color: "transparent"
                    border { width: 3; color: Theme.soft }
                }
                Icon {
                    anchors { right: parent.right; top: parent.top; margins: 4 }
                    icon: row.modelData.IsCustom ? "Icon.Edit" : ""
                    size: 20
                    color: Theme.ink
                }
            }
        }
        CommandButton {
            Layout.fillWidth: true
            enabled: Gui.IsEditable
            icon: "Icon.Add"
            text: qsTrId("Pulvo_Tolerances_Own")
            onClicked: root.isAdding = true
            GM.path: "prepare/tolerance-own"
        }
    }
    ColumnLayout {
        anchors.fill: parent
        visible: root.isAdding
        spacing: Theme.touchGap

        // A new keypad for each angle.
        LayoutRepeater {
            model: root.isAdding ? 1 : 0

            NumberPad {
                Layout.fillWidth: true
                Layout.fillHeight: true
                field: InputFieldBase {
                    quantity: Enum.Quantity.Angle
                    classification: Enum.Classification.Degree2D
                    realValue: root.vm.NewCustomToleranceValue
                    onRealValueChanged: root.vm.NewCustomToleranceValue = realValue
                }
            }
        }
        RowLayout {
            spacing: Theme.touchGap
            CommandButton {
                Layout.fillWidth: true
                text: qsTrId("Pulvo_Tolerances_Cancel")
                onClicked: {
                    root.vm.NewCustomToleranceValue = NaN;
                    root.isAdding = false;
                }
            }
            CommandButton {
                Layout.fillWidth: true
                icon: "Icon.Add"
                text: qsTrId("Pulvo_Tolerances_Add")
                command: root.vm.AddCustomCommand
                onClicked: root.isAdding = false
                GM.path: "prepare/tolerance-add"
            }
        }
    }
    SecondTapStopper {
        anchors.fill: parent
        isOpen: root.isAdding
    }
}
