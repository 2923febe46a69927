import QtQuick
import QtQuick.Layouts
import Orvo.Framework
import Orvo.Straightness

// The guide and the table are at the left, where the keypad does not cover them.
PageView {
    id: root

    required property PreparePageViewModel vm
    readonly property string addText: qsTrId(vm.BoreCenterMode ? "BoreCenter_AddPoint" : "Straightness_AddPoint")
    readonly property bool needsDistances: vm.Table.CanEditDistances && vm.Table.HasInvalidDistance

    GM.path: "straightness"

    RowLayout {
        spacing: Theme.gap

        PointGuide {
            Layout.preferredWidth: root.column
            Layout.fillHeight: true
            visible: root.vm.PointGuideVisible
            vm: root.vm
        }
        PrepareTable {
            Layout.fillWidth: true
            Layout.fillHeight: true
            vm: root.vm.Table
            emptyText: root.vm.PointGuideVisible ? "" : Converters.StringFormat(qsTrId("Straightness_Distance_None"), root.addText)
        }
        ColumnLayout {
            Layout.fillWidth: false
            Layout.preferredWidth: root.column
            spacing: Theme.gap

            ToleranceButton {
                Layout.fillWidth: true
                vm: root.vm.Tolerances
            }
            PlainText {
                Layout.fillWidth: true
                Layout.margins: Theme.step
                visible: !root.vm.PointGuideVisible && root.vm.Table.Rows.Count > 0
                text: qsTrId("Straightness_Distance_Hint")
                color: Theme.soft
                font.pixelSize: Theme.labelText
                wrapMode: Text.Wrap
            }
            PlainText {
                Layout.fillWidth: true
                Layout.margins: Theme.step
                // While the guide is being filled in, the rows are still empty.
                visible: root.vm.Table.HasInvalidDistance &&
                         (!root.vm.PointGuideVisible || !isNaN(root.vm.StartPosition + root.vm.EndPosition))
                text: qsTrId("Straightness_Distance_Invalid")
                font.weight: Font.Medium
                wrapMode: Text.Wrap
            }
            Item { Layout.fillHeight: true }
        }
    }

    actions: [
        PageAction {
            Layout.preferredWidth: root.column
            visible: root.vm.PointGuideVisible
            icon: root.vm.Table.Rows.Count > 0 ? "Icon.Ok" : "Icon.Add"
            text: qsTrId(root.vm.Table.Rows.Count > 0 ? "Straightness_Guide_Close" : "Straightness_Guide_Skip")
            command: root.vm.CloseGuideCommand
        },
        PageAction {
            visible: !root.vm.PointGuideVisible
            icon: "Icon.Delete"
            text: qsTrId(root.vm.BoreCenterMode ? "BoreCenter_DeletePoint" : "Straightness_DeletePoint")
            command: root.vm.DeleteDistanceCommand
        },
        PageAction {
            visible: !root.vm.PointGuideVisible
            icon: "Icon.Add"
            text: root.addText
            command: root.vm.AddDistanceCommand
        }
    ]
    mainAction: MainAction {
        enabled: root.vm.Table.Rows.Count > 0
        icon: root.needsDistances ? "Icon.Edit" : root.vm.HasData ? "Icon.Measure" : "Icon.Prepare.Connect"
        text: root.needsDistances ? qsTrId("ResultPage_EnterDistances")
            : root.vm.HasData ? qsTrId("Measure") : qsTrId("MeasurementPage_Buttons_ChooseUnits")
        command: root.needsDistances ? root.vm.EnterDistancesCommand : root.vm.NextStepCommand
        GM.path: "straightness/next"
    }
}
