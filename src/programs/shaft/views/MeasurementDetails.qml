pragma ComponentBehavior: Bound
import QtQuick
import QtQuick.Layouts
import Orvo.Framework
import Orvo.Dialogs
import Orvo.Plot
import Orvo.Controls
import Orvo.Shaft

// One measurement in detail: result and graphs at the left, figures of merit and single values at the right.
PopupView {
    id: root

    required property MeasurementDetailsVM vm
    property int graph: 0

    header: qsTrId(vm.Title)
    horizontalWindowAlignment: 0
    verticalWindowAlignment: 0
    windowMargin: Theme.edge
    contentMargin: 24
    GM.path: "details"

    RowLayout {
        anchors.fill: parent
        spacing: 32

        ColumnLayout {
            spacing: Theme.gap
            ShaftResultRow {
                Layout.fillWidth: true
                result: root.vm.Result
                symbols: root.vm.Symbols
                result1End: root.vm.ResultEnds[0]
                result2End: root.vm.ResultEnds[1]
                verticalName: root.vm.IsHorizontal ? qsTrId("ResultRow_Vertical") : "12–6"
                horizontalName: root.vm.IsHorizontal ? qsTrId("ResultRow_Horizontal") : "9–3"
                opacity: root.vm.HasResult ? 1 : 0
            }
            PlotView {
                Layout.fillWidth: true
                Layout.fillHeight: true
                vm: root.vm.Graphs[root.graph] as PlotVM
            }
            SegmentedSwitch {
                Layout.fillWidth: true
                visible: options.length > 1
                options: root.vm.GraphTitles
                currentIndex: root.graph
                onChosen: index => root.graph = index
            }
        }
        ColumnLayout {
            Layout.fillWidth: false
            Layout.preferredWidth: 420
            spacing: Theme.gap
            QualityFigures {
                Layout.fillWidth: true
                figures: root.vm.Quality
                rowHeight: root.vm.ValuesWithError.length > 0 ? 36 : 56
            }
            ValueErrorList {
                Layout.fillWidth: true
                Layout.fillHeight: true
                vm: root.vm
            }
        }
    }
}
