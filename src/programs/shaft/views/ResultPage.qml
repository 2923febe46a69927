import QtQuick
import QtQuick.Layouts
import Orvo.Framework
import Orvo.Dialogs
import Orvo.Shaft

PageView {
    id: root

    required property ResultPageVM vm
    readonly property bool showsTable: !vm.ShowsGraph && !vm.ShowsMachines
    readonly property bool showsTrain: showsTable && !vm.ShowsCouplingTable

    GM.path: "result"

    component IconMeaning: Row {
        property alias icon: sign.icon
        property alias text: word.text

        spacing: Theme.step
        Icon { id: sign; color: Theme.soft }
        PlainText { id: word; anchors.verticalCenter: parent.verticalCenter; color: Theme.soft; font.pixelSize: Theme.labelText }
    }

    ColumnLayout {
        spacing: Theme.touchGap

        RowLayout {
            Layout.topMargin: -6
            Layout.fillHeight: false
            spacing: Theme.touchGap

            ViewModeSwitch {
                visible: root.vm.ViewModesTabsVisible
                enabled: root.vm.ViewSelectorIsEnabled
                allowSplitView: root.vm.AllowSplitView && !root.vm.LockFeetEnabled
                currentIndex: root.vm.CurrentViewMode
                command: root.vm.ChangeViewModeCommand
                warnings: [root.vm.VIsOutside, root.vm.HIsOutside]
            }
            CommandButton {
                Layout.preferredWidth: 72
                Layout.preferredHeight: Theme.touch
                visible: root.vm.CanChangeZoomLevel && root.vm.ShowsGraph
                icon: root.vm.IsZoomedIn ? "Icon.Zoom.Out" : "Icon.Zoom.In"
                command: root.vm.ChangeZoomLevel
                GM.path: "result/zoom"
            }
            CommandButton {
                Layout.preferredWidth: 148
                Layout.preferredHeight: Theme.touch
                visible: root.showsTrain
                icon: root.vm.ExpandedTableIcons ? "Icon.Chevron.Up" : "Icon.Chevron.Down"
                text: qsTrId("TrainTable_Icons")
                onClicked: root.vm.ExpandedTableIcons = !root.vm.ExpandedTableIcons
                GM.path: "result/icons"
            }
            MessagePlace { Layout.fillWidth: true }
            // Keeps the place of the switch below, so that the message stays in the middle.
            Item {
                Layout.preferredWidth: found.Layout.preferredWidth
                visible: root.vm.ViewModesTabsVisible && !found.visible && !root.vm.ShowCouplingIndicator
            }
            SegmentedSwitch {
                id: found
                Layout.preferredWidth: 240
                Layout.preferredHeight: Theme.touch
                visible: root.vm.CanChangeCalculationObjectType
                enabled: !root.vm.LockFeetEnabled
                options: [root.vm.IsMeasuredAgain ? qsTrId("ResultPage_Measured") : qsTrId("ResultPage_AsFound"), qsTrId("ResultPage_AsLeft")]
                currentIndex: root.vm.IsAsLeft ? 1 : 0
                onChosen: index => root.vm.ChangeCalculationObjectTypeCommand.Execute(["AsFound", "AsLeft"][index])
            }
            CouplingIndicator {
                visible: root.vm.ShowCouplingIndicator
                active: root.vm.CurrentCouplingIndex
                count: root.vm.CouplingCount
                previous: root.vm.PreviousCoupling
                next: root.vm.NextCoupling
            }
        }
        ResultPanel {
            Layout.fillWidth: true
            Layout.fillHeight: true
            visible: !root.showsTable
            vm: root.vm
            asksToMove: root.vm.Next.command === root.vm.AdjustCommand
        }
        Card {
            Layout.fillWidth: true
            Layout.fillHeight: true
            visible: root.showsTable

            ColumnLayout {
                anchors.fill: parent
                anchors.margins: 1
                spacing: 0

                Tappable {
                    Layout.fillWidth: true
                    visible: root.vm.ExpandedTableIcons
                    command: root.vm.CollapseTableExpanderCommand
                    GM.path: "result/legend"

                    Row {
                        x: Theme.gap
                        anchors.verticalCenter: parent.verticalCenter
                        spacing: 3 * Theme.gap

                        IconMeaning { icon: "Icon.Shaft.Result.CouplingAdjusted"; text: qsTrId("ResultTable_Adjusted") }
                        IconMeaning { icon: "Icon.Shaft.Result.CouplingUncertain"; text: qsTrId("ResultTable_Uncertain") }
                        IconMeaning { icon: "ThermalIcon"; text: qsTrId("ResultPage_Thermal") }
                    }
                }
                VmLoader {
                    Layout.fillWidth: true
                    Layout.fillHeight: true
                    vm: !root.showsTable ? null : root.vm.ShowsCouplingTable ? root.vm.ResultTable : root.vm.TrainTable
                }
            }
        }
    }

    actions: [
        PageAction {
            icon: "Icon.Shaft.Machine"
            text: qsTrId("ResultPage_Machines")
            selected: root.vm.ShowsMachines
            command: root.vm.ShowMachineCommand
            GM.path: "result/machines"
        },
        PageAction {
            visible: root.vm.GraphButtonIsVisible
            icon: "Icon.ResultGraph"
            text: qsTrId("ResultPage_Graph")
            selected: root.vm.ShowsGraph
            command: root.vm.ShowGraphCommand
            GM.path: "result/graph"
        },
        PageAction {
            icon: "Icon.Shaft.Result.Table"
            text: qsTrId("ResultPage_Table")
            selected: root.vm.ShowsCouplingTable
            command: root.vm.ShowCouplingCommand
            GM.path: "result/table"
        },
        PageAction {
            visible: root.vm.IsTrainMode
            icon: "Icon.Shaft.CouplingSetting"
            text: qsTrId("ResultPage_Train")
            selected: root.showsTable && !root.vm.ShowsCouplingTable
            command: root.vm.ShowTrainCommand
            GM.path: "result/train"
        },
        // It stays in the bar beside a table, so that the other buttons keep their places.
        LockFeetAction {
            vm: root.vm
            visible: vm.LockFeetTabVisible || (root.showsTable && vm.IsTrainMode && Gui.IsEditable)
            enabled: vm.LockFeetTabVisible
            GM.path: "result/lockfeet"
        }
    ]
    mainAction: NextAction {
        next: root.vm.Next
        GM.path: "result/next"
    }
}
