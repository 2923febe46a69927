pragma ComponentBehavior: Bound
import QtQuick
import QtQuick.Layouts
import Orvo.Framework
import Orvo.Controls
import Orvo.ShaftScene
import Orvo.Shaft

// Thermal compensation at a coupling or at a machine's feet. The fields stay at the left of the keypad.
Item {
    id: root

    required property ShaftThermalCompBaseVM vm

    GM.path: "thermal"

    PageTitle {
        text: root.vm.IsAtFeet ? qsTrId("Thermal_AtFeet") : qsTrId("Thermal_AtCoupling")
    }
    PageView {
        id: pageView
        anchors.fill: parent

        Card {
            Layout.fillWidth: true
            Layout.fillHeight: true
            ShaftSceneView {
                anchors { fill: parent; margins: 1 }
                fillsCard: true
                controller: root.vm.Scene
            }
        }
        RowLayout {
            spacing: Theme.gap
            Layout.fillHeight: false

            LayoutRepeater {
                model: root.vm.Groups
                ThermalGroup {
                    required property ThermalGroupVM modelData
                    Layout.fillWidth: true
                    Layout.preferredWidth: 1
                    vm: modelData
                    page: root.vm
                }
            }
            Card {
                Layout.preferredWidth: pageView.column
                Layout.fillHeight: true
                ColumnLayout {
                    anchors { fill: parent; bottomMargin: Theme.step }
                    spacing: 0
                    ListRow {
                        Layout.fillWidth: true
                        enabled: Gui.IsEditable
                        icon: root.vm.ThermalCompensationIconEnabled ? "ThermalIcon" : ""
                        text: qsTrId("Thermal_Use")
                        onClicked: root.vm.ThermalCompensationEnabled = !root.vm.ThermalCompensationEnabled
                        ToggleSwitch {
                            checked: root.vm.ThermalCompensationEnabled
                            onToggled: checked => root.vm.ThermalCompensationEnabled = checked
                            GM.path: "thermal/enabled"
                        }
                    }
                    PageNote {
                        Layout.fillHeight: true
                        Layout.leftMargin: Theme.gap
                        Layout.rightMargin: Theme.gap
                        icon: "Icon.Info"
                        text: qsTrId(!root.vm.IsHorizontal ? "Thermal_Hint_Vertical"
                                    : root.vm.IsTrain ? "Thermal_Hint_HorizontalInTrain" : "Thermal_Hint_Horizontal")
                            + (root.vm.IsAtFeet ? ""
                                : " " + qsTrId(root.vm.IsTrain ? "Thermal_Hint_Coupling" : "Thermal_Hint_Trend"))
                    }
                }
            }
        }
        actions: SegmentedSwitch {
            options: [qsTrId("Thermal_Vertical"), qsTrId("Thermal_Horizontal")]
            currentIndex: root.vm.IsHorizontal ? 1 : 0
            onChosen: index => {
                if (index !== currentIndex)
                    root.vm.ToggleModeCommand.Execute();
            }
        }
        mainAction: MainAction {
            icon: "Icon.Ok"
            text: qsTrId("Keyboard_Done")
            command: root.vm.BackCommand
            GM.path: "thermal/back"
        }
    }
}
