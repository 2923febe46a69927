pragma ComponentBehavior: Bound
import QtQuick
import QtQuick.Layouts
import Orvo.Framework
import Orvo.Controls
import Orvo.Shaft

// The coupling and the methods at the left; the laser targets and the newest results at the right.
PageView {
    id: root

    required property MeasurementPageVM vm
    // When a measurement is done, the main action leads on.
    readonly property bool leadsToResult: vm.IsDone && vm.HasCompleteMeasurement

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
    mainAction: [
        MainAction {
            visible: root.vm.NeedsDevices
            icon: "Icon.Prepare.Connect"
            text: qsTrId("MeasurementPage_Buttons_ChooseUnits")
            command: root.vm.Detectors.ShowDeviceLists
            GM.path: "measure/units"
        },
        TakeValueButton {
            visible: !root.vm.IsManualMode && !root.vm.NeedsDevices && !root.leadsToResult && !root.vm.LeadsToNextCoupling
            icon: !root.vm.IsSweepMethod ? "Icon.Add" : root.vm.Acquiring ? "Icon.Stop" : "Icon.Start"
            text: !root.vm.IsSweepMethod ? qsTrId("Values_TakeValue") : root.vm.Acquiring ? qsTrId("MeasurementPage_Buttons_StopSweep") : qsTrId("MeasurementPage_Buttons_StartSweep")
            command: root.vm.TakeValueCommand
            GM.path: "measure/take"
        },
        MainAction {
            visible: root.vm.IsManualMode && !root.leadsToResult && !root.vm.LeadsToNextCoupling
            icon: "Icon.Shaft.Measure.ManualEntry"
            text: qsTrId("MeasurementPage_Buttons_EnterValues")
            command: root.vm.OpenManualEntryDialog
            GM.path: "measure/enter"
        },
        MainAction {
            visible: root.vm.LeadsToNextCoupling
            icon: "Icon.Arrow.Forward"
            text: qsTrId("MeasurementPage_Buttons_NextCoupling")
            command: root.vm.ContinueCommand
            GM.path: "measure/continue"
        },
        MainAction {
            visible: root.leadsToResult && root.vm.NeedsDistances
            icon: "Icon.Prepare"
            text: qsTrId("ResultPage_EnterDistances")
            command: root.vm.PrepareCommand
            GM.path: "measure/distances"
        },
        MainAction {
            visible: root.leadsToResult && !root.vm.NeedsDistances
            icon: "Icon.Result"
            text: qsTrId("MeasurementPage_Buttons_ShowResult")
            command: root.vm.ShowResultCommand
            GM.path: "measure/result"
        }
    ]
}
