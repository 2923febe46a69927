import QtQuick
import QtQuick.Layouts
import Orvo.Framework
import Orvo.Dialogs
import Orvo.Controls
import Orvo.Scene
import Orvo.Belt

// The drive in 3D, or from the side and from above; beside it the three values in the order in which they are set.
PageView {
    id: root

    required property MeasurementPageVM vm
    readonly property bool isOutside: Gui.IsEditable && (vm.AngleResultV.ToleranceValue === -1 || vm.AngleResultH.ToleranceValue === -1)
    readonly property string foot: vm.AdjustFoot1 ? "F1" : "F2"

    GM.path: "measure"

    component PlaneCard: Card {
        property alias scene: view.scene
        property alias isHorizontalView: header.isHorizontalView

        Layout.fillWidth: true
        Layout.fillHeight: true
        SceneView {
            id: view
            anchors { fill: parent; margins: 1; topMargin: header.y + header.height }
        }
        DirectionHeader {
            id: header
            x: 14
            y: 14
        }
    }

    RowLayout {
        spacing: Theme.gap

        Item {
            Layout.fillWidth: true
            Layout.fillHeight: true

            Card {
                anchors.fill: parent
                visible: !root.vm.InGridView
                SceneView {
                    anchors { fill: parent; margins: 1 }
                    scene: root.vm.MainScene
                }
            }
            RowLayout {
                anchors.fill: parent
                visible: root.vm.InGridView
                spacing: Theme.gap
                PlaneCard { scene: root.vm.VerticalScene }
                PlaneCard { scene: root.vm.HorizontalScene; isHorizontalView: true }
            }
            MessagePlace {
                anchors { left: parent.left; right: parent.right; bottom: parent.bottom; margins: Theme.gap }
            }
        }
        ColumnLayout {
            Layout.minimumWidth: root.column
            Layout.maximumWidth: root.column
            spacing: Theme.gap
            opacity: root.vm.IsLive || !Gui.IsEditable ? 1 : 0.7

            ResultCard {
                result: root.vm.AngleResultV
                title: qsTrId("Pulvo_VerticalAngle")
                isVertical: true
                isMirrored: root.vm.IsLeft
                moved: root.foot
                correction: root.vm.AdjustFoot1 ? root.vm.VerticalAdjustFoot1 : root.vm.VerticalAdjustFoot2
                ifPositive: qsTrId("FootField_RemoveShims")
                ifNegative: qsTrId("FootField_AddShims")
                icon: root.vm.ShimIcon
                distanceCommand: root.vm.EnterDistanceCommand
                GM.path: "measure/v"
            }
            ResultCard {
                result: root.vm.AngleResultH
                title: qsTrId("Pulvo_HorizontalAngle")
                isMirrored: root.vm.IsLeft
                moved: root.foot
                correction: root.vm.AdjustFoot1 ? root.vm.HorizontalAdjustFoot1 : root.vm.HorizontalAdjustFoot2
                ifPositive: qsTrId("Pulvo_AwayFromS")
                ifNegative: qsTrId("Pulvo_TowardsS")
                distanceCommand: root.vm.EnterDistanceCommand
                GM.path: "measure/h"
            }
            ResultCard {
                result: root.vm.OffsetResultH
                title: qsTrId("Pulvo_Offset")
                isAngle: false
                isMirrored: root.vm.IsLeft
                moved: "M"
                correction: result.RealValue
                ifPositive: qsTrId("Pulvo_MoveBack")
                ifNegative: qsTrId("Pulvo_MoveForward")
                GM.path: "measure/offset"
            }
        }
    }

    actions: [
        SegmentedSwitch {
            Layout.preferredWidth: 300
            options: [qsTrId("Pulvo_View3D"), qsTrId("Pulvo_ViewGrid")]
            currentIndex: root.vm.InGridView ? 1 : 0
            onChosen: index => {
                if (index !== currentIndex)
                    root.vm.SwitchGrid3DView.Execute();
            }
        },
        DetectorAction {
            page: root.vm
            visible: root.vm.DetectorName !== "" || (Gui.IsEditable && !root.vm.NeedsDevice)
        },
        PageAction {
            Layout.preferredWidth: 200
            enabled: Gui.IsEditable
            icon: "Icon.Tolerance"
            text: root.vm.Tolerance !== "" ? root.vm.Tolerance : qsTrId("Pulvo_NoTolerance")
            command: root.vm.ToleranceCommand
            GM.path: "measure/tolerance"
        }
    ]
    mainAction: MainAction {
        // The machine is moved first.
        fill: root.isOutside && !root.vm.NeedsDevice ? Theme.sand : Theme.active
        icon: root.vm.NeedsDevice ? "Icon.Pulvo.Detector" : "ReportIcon"
        text: root.vm.NeedsDevice ? qsTrId("Pulvo_ChooseUnit") : qsTrId("Report")
        command: root.vm.NeedsDevice ? root.vm.ShowDetectorList : root.vm.ReportCommand
        GM.path: "measure/next"
    }
}
