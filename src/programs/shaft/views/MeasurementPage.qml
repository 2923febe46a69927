pragma ComponentBehavior: Bound
import QtQuick
import QtQuick.Layouts
import Orvo.Framework
import Orvo.Dialogs
import Orvo.Controls
import Orvo.Shaft

// The coupling and the methods at the left; the laser targets and the newest results at the right.
PageView {
    id: root

    required property MeasurementPageVM vm

    GM.path: "measure"

    RowLayout {
        spacing: Theme.gap

        ColumnLayout {
            spacing: Theme.gap

            MeasurementSceneCard {
                vm: root.vm
                Layout.fillWidth: true
                Layout.fillHeight: true
            }
            MethodBar {
                vm: root.vm
                visible: root.vm.AvailableMethods.Count > 1
                Layout.fillWidth: true
            }
        }
        ColumnLayout {
            spacing: Theme.gap
            Layout.fillWidth: false
            Layout.preferredWidth: root.column

            RowLayout {
                spacing: Theme.gap
                layoutDirection: root.vm.IsMirrored ? Qt.RightToLeft : Qt.LeftToRight

                LaserTarget {
                    vm: root.vm.Detectors.LaserTargetS
                    Layout.fillWidth: true
                    Layout.fillHeight: true
                    GM.path: "measure/s"
                }
                LaserTarget {
                    vm: root.vm.Detectors.LaserTargetM
                    Layout.fillWidth: true
                    Layout.fillHeight: true
                    GM.path: "measure/m"
                }
            }
            QuickTable {
                vm: root.vm.QuickTable
                hasThermalCompensation: root.vm.ThermalCompensationIsEnabled
                Layout.fillWidth: true
            }
        }
    }

    actions: [
        PageAction {
            icon: "Icon.Measure.New"
            text: qsTrId("MeasurementPage_Buttons_New")
            command: root.vm.NewMeasurementCommand
            GM.path: "measure/new"
        },
        PageAction {
            visible: root.vm.IsHorizontal
            icon: "Icon.Shaft.Measure.Softfoot"
            text: qsTrId("MeasurementPage_Buttons_Softfoot")
            command: root.vm.StartSoftfootCommand
            GM.path: "measure/softfoot"
        },
        PageAction {
            visible: root.vm.IsHorizontal
            icon: "Icon.Zero"
            text: qsTrId("MeasurementPage_Buttons_ZeroAngle")
            command: root.vm.ZeroInclometerCommand
            GM.path: "measure/zero"
        },
        PageAction {
            visible: !root.vm.IsManualMode
            icon: "Icon.Undo"
            text: qsTrId("Values_Undo")
            command: root.vm.RemoveValueCommand
            GM.path: "measure/undo"
        },
        PageAction {
            visible: root.vm.IsManualMode
            enabled: root.vm.IsDone
            icon: "Icon.Edit"
            text: qsTrId("MeasurementPage_Buttons_Change")
            command: root.vm.OpenManualEntryDialog
            GM.path: "measure/change"
        }
    ]
    mainAction: NextAction {
        next: root.vm.Next
        GM.path: "measure/" + next.name

        // Starts a sweep, and then stops it. "Repeat sweep" only makes the page ready for the next start.
        SecondTapStopper {
            anchors.fill: parent
            isOpen: root.vm.Acquiring || root.vm.Next.name === "repeat"
        }
    }
}
