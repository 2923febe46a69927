import QtQuick
import QtQuick.Layouts
import Orvo.Framework
import Orvo.Dialogs
import Orvo.Controls
import Orvo.Scene
import Orvo.Belt

// The drive with the field for the distance between the feet, and a "+" menu above each machine.
PageView {
    id: root

    required property PreparePageVM vm
    readonly property bool needsUnit: vm.DetectorName === "" && Gui.IsEditable

    GM.path: "prepare"

    Card {
        Layout.fillWidth: true
        Layout.fillHeight: true

        PageSceneView {
            id: sceneView
            anchors { fill: parent; margins: 1 }
            fillsCard: true
            scene: root.vm.MainScene
            fieldSize: Qt.size(160, 68)

            SceneField {
                view: sceneView
                key: root.vm.F2Distance.Key
                InputField {
                    anchors.fill: parent
                    vm: root.vm.F2Distance
                    fill: Theme.page
                    enabled: Gui.IsEditable
                    opacity: 1 // a finished measurement stays readable
                }
            }
            SceneField {
                view: sceneView
                key: "S"
                MenuHeader {
                    anchors.fill: parent
                    letter: "S"
                    text: qsTrId("Pulvo_Sheave")
                    detail: qsTrId("PreparePage_Stationary")
                    command: root.vm.SVeruMenuCommand
                    GM.path: "prepare/s"
                }
            }
            SceneField {
                view: sceneView
                key: "M"
                MenuHeader {
                    anchors.fill: parent
                    letter: "M"
                    text: qsTrId("Pulvo_Sheave")
                    detail: qsTrId("PreparePage_Movable")
                    command: root.vm.MVeruMenuCommand
                    GM.path: "prepare/m"
                }
            }
        }
    }

    actions: [
        ColumnLayout {
            spacing: 2
            PlainText {
                Layout.leftMargin: Theme.gap
                text: qsTrId("Pulvo_PreparePage_Side")
                color: Theme.soft
                font.pixelSize: Theme.smallText
            }
            SegmentedSwitch {
                enabled: Gui.IsEditable && root.vm.VeruButtonsVisible
                options: [qsTrId("Pulvo_Left"), qsTrId("Pulvo_Automatic"), qsTrId("Pulvo_Right")]
                currentIndex: root.vm.IsLeftOriented ? 0 : root.vm.IsRightOriented ? 2 : 1
                onChosen: index => [root.vm.LeftCommand, root.vm.AutoCommand, root.vm.RightCommand][index].Execute()
            }
        },
        DetectorAction {
            page: root.vm
            visible: root.vm.DetectorName !== ""
            enabled: Gui.IsEditable && root.vm.VeruButtonsVisible
        }
    ]
    mainAction: MainAction {
        enabled: root.vm.VeruButtonsVisible
        icon: root.needsUnit ? "Icon.Pulvo.Detector" : Gui.IsEditable ? "Icon.Measure" : "ReportIcon"
        text: root.needsUnit ? qsTrId("Pulvo_ChooseUnit") : Gui.IsEditable ? qsTrId("Measure") : qsTrId("Report")
        command: root.needsUnit ? root.vm.ShowDetectorList : Gui.IsEditable ? root.vm.MeasureCommand : root.vm.ReportCommand
        GM.path: "prepare/next"
    }
}
