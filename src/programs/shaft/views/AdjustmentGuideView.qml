import QtQuick
import QtQuick.Layouts
import Orvo.Framework
import Orvo.Dialogs
import Orvo.Shaft

// Trial moves of the feet, and the results that they would give.
PageView {
    id: root

    required property AdjustmentGuideVM vm
    readonly property bool isHorizontalView: vm.CurrentViewMode === Enum.ViewMode.H

    GM.path: "guide"

    PageTitle { text: qsTrId("AdjustmentGuide_Title") }
    ColumnLayout {
        spacing: Theme.touchGap

        RowLayout {
            Layout.topMargin: -6
            Layout.fillHeight: false
            spacing: Theme.touchGap

            ViewModeSwitch { currentIndex: root.vm.CurrentViewMode; command: root.vm.ChangeViewModeCommand }
            MessagePlace { Layout.fillWidth: true }
            CouplingIndicator {
                visible: root.vm.CouplingCount > 1
                active: root.vm.CurrentCouplingIndex
                count: root.vm.CouplingCount
                previous: root.vm.PreviousCoupling
                next: root.vm.NextCoupling
            }
            Stepper {
                Layout.preferredWidth: 290
                Layout.preferredHeight: Theme.touch
                color: Theme.card
                text: qsTrId("AdjustmentGuide_Step")
                value: root.vm.IncrementIndex
                to: root.vm.Increments.length - 1
                valueText: root.vm.Increments[value]
                onStepped: value => root.vm.IncrementIndex = value
                GM.path: "guide/step"
            }
        }
        Card {
            Layout.fillWidth: true
            Layout.fillHeight: true

            ColumnLayout {
                anchors.fill: parent
                anchors.margins: 14
                spacing: Theme.step

                CouplingBar { Layout.fillWidth: true; spacing: 44; vm: root.vm.ResultBar }
                VmLoader { Layout.fillWidth: true; Layout.fillHeight: true; vm: root.vm.Graph }
                FootFieldPanel {
                    Layout.fillWidth: true
                    footValues: root.isHorizontalView ? root.vm.FootFields.HorizontalFields : root.vm.FootFields.VerticalFields
                    hint: qsTrId("AdjustmentGuide_Hint")
                }
            }
        }
    }

    actions: [
        PageAction {
            Layout.preferredWidth: 228
            icon: "Icon.Move.Up"
            text: root.isHorizontalView ? qsTrId("FootField_Away") : qsTrId("FootField_AddShims")
            command: root.vm.PlusIsUp ? root.vm.AddSimulationValue : root.vm.RemoveSimulationValue
            GM.path: "guide/up"
        },
        PageAction {
            Layout.preferredWidth: 228
            icon: "Icon.Move.Down"
            text: root.isHorizontalView ? qsTrId("FootField_Towards") : qsTrId("FootField_RemoveShims")
            command: root.vm.PlusIsUp ? root.vm.RemoveSimulationValue : root.vm.AddSimulationValue
            GM.path: "guide/down"
        },
        PageAction {
            Layout.preferredWidth: 160
            icon: "Icon.Undo"
            text: qsTrId("AdjustmentGuide_Clear")
            command: root.vm.ClearCommand
            GM.path: "guide/clear"
        },
        PageAction {
            Layout.preferredWidth: 160
            icon: "Icon.Reset"
            text: qsTrId("AdjustmentGuide_ClearAll")
            command: root.vm.ClearAllCommand
            GM.path: "guide/clearall"
        }
    ]
    mainAction: MainAction {
        icon: root.vm.BackIcon
        text: root.vm.BackText
        command: root.vm.BackCommand
        GM.path: "guide/back"
    }
}
