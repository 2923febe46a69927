pragma ComponentBehavior: Bound
import QtQuick
import QtQuick.Layouts
import Orvo.Framework
import Orvo.Controls
import Orvo.Dialogs
import Orvo.Shaft

// The thermal fields of one machine in the page's direction, or why they cannot be used.
Card {
    id: root

    required property ThermalGroupVM vm
    required property ShaftThermalCompBaseVM page
    readonly property bool accepts: page.IsHorizontal ? vm.AcceptHorizontalInput : vm.AcceptVerticalInput

    implicitHeight: 182

    ColumnLayout {
        anchors { fill: parent; margins: Theme.gap }
        spacing: Theme.step

        RowLayout {
            spacing: Theme.touchGap
            Layout.preferredHeight: Theme.touch
            Layout.fillHeight: false

            LetterBadge { text: root.vm.Letter }
            ColumnLayout {
                spacing: 0
                PlainText {
                    Layout.fillWidth: true
                    text: root.vm.Name
                    font.weight: Font.Medium
                }
                PlainText {
                    Layout.fillWidth: true
                    text: !root.accepts ? qsTrId(root.page.IsAtFeet ? "Thermal_EnteredAtCoupling" : "Thermal_EnteredAtFeet")
                        : !root.page.AllDistancesEntered ? qsTrId("Thermal_NeedsDistances") : qsTrId("Thermal_WhenCold")
                    color: Theme.soft
                    font.pixelSize: Theme.smallText
                }
            }
            CommandButton {
                Layout.preferredHeight: Theme.touch
                visible: !root.accepts && Gui.IsEditable
                text: qsTrId("Thermal_Remove")
                command: root.vm.RemoveCommand
                GM.path: "thermal/remove" + root.vm.Letter
            }
        }
        // Both directions stay loaded, so that the keypad stays open when the direction changes.
        LayoutRepeater {
            model: [root.vm.VerticalFields, root.vm.HorizontalFields]
            RowLayout {
                id: row
                required property ObjectListModel modelData
                required property int index
                visible: root.page.IsHorizontal === (index === 1)
                spacing: Theme.touchGap

                LayoutRepeater {
                    model: row.modelData
                    InputField {
                        required property InputFieldVM modelData
                        Layout.fillWidth: true
                        Layout.preferredWidth: 1
                        vm: modelData
                        fill: Theme.page
                        opacity: 1 // derived values stay readable
                        enabled: Gui.IsEditable && root.page.AllDistancesEntered
                                 && (row.index === 1 ? root.vm.AcceptHorizontalInput : root.vm.AcceptVerticalInput)
                    }
                }
            }
        }
    }
}
