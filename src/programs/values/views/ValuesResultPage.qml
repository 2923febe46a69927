pragma ComponentBehavior: Bound
import QtQuick
import QtQuick.Layouts
import Orvo.Framework
import Orvo.Plot
import Orvo.Controls
import Orvo.Values

// The saved values as a table, or as graphs of two slots side by side.
PageView {
    id: root

    required property ResultPageVM vm
    readonly property bool hasValues: vm.SavedValuesView.Count > 0
    readonly property bool showsGraphs: hasValues && !vm.IsInTableMode
    readonly property bool canStep: showsGraphs && vm.DeviceInfoVMs.Count > 2

    GM.path: "result"

    component SlotGraph: GraphWidget {
        id: graph
        required property DeviceInfoVM device
        readonly property bool isUsed: device !== null && device.DeviceModel !== ""
        Layout.fillWidth: true
        Layout.fillHeight: true
        showStats: true
        subtitleAreaContent: SlotDevice {
            device: graph.device
        }
    }

    Card {
        Layout.fillWidth: true
        Layout.fillHeight: true
        visible: !root.hasValues
        PlainText {
            anchors.centerIn: parent
            text: qsTrId("Values_Result_None")
            color: Theme.soft
        }
    }
    ValuesResultTable {
        Layout.fillWidth: true
        Layout.fillHeight: true
        visible: root.hasValues && root.vm.IsInTableMode
        vm: root.vm
    }
    RowLayout {
        visible: root.showsGraphs
        spacing: Theme.gap
        // A slot without a device leaves its space to the other one.
        SlotGraph {
            visible: isUsed || !second.isUsed
            vm: root.vm.Graph1
            device: root.vm.Slot1
        }
        SlotGraph {
            id: second
            visible: isUsed
            vm: root.vm.Graph2
            device: root.vm.Slot2
        }
    }

    actions: [
        PageAction {
            icon: "Icon.Delete"
            text: qsTrId("Values_Result_ClearAll")
            command: root.vm.ClearAllCommand
        },
        SegmentedSwitch {
            Layout.preferredWidth: 380
            enabled: root.hasValues
            options: [qsTrId("Values_Result_Table"), qsTrId("Values_Result_Graphs")]
            currentIndex: root.vm.IsInTableMode ? 0 : 1
            onChosen: index => (index === 0 ? root.vm.TableModeCommand : root.vm.GraphModeCommand).Execute()
        },
        PageAction {
            Layout.preferredWidth: 100
            visible: root.canStep
            icon: "Icon.Chevron.Left"
            command: root.vm.StepLeft
            GM.path: "result/stepleft"
        },
        PageAction {
            Layout.preferredWidth: 100
            visible: root.canStep
            icon: "Icon.Chevron.Right"
            command: root.vm.StepRight
            GM.path: "result/stepright"
        }
    ]
    mainAction: MainAction {
        icon: root.hasValues ? "ReportIcon" : "Icon.Measure"
        text: root.hasValues ? qsTrId("Report") : qsTrId("Program_BackToMeasuring")
        command: root.hasValues ? root.vm.ReportCommand : root.vm.MeasureCommand
        GM.path: "result/next"
    }
}
