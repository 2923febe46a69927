pragma ComponentBehavior: Bound
import QtQuick
import QtQuick.Layouts
import Orvo.Framework
import Orvo.Plot
import Orvo.Shaft

// The train graph: one direction, or the vertical and the horizontal one side by side.
RowLayout {
    id: root

    required property GraphResultVM vm

    spacing: 40

    component Graph: Rectangle {
        property alias plot: view.vm
        Layout.fillWidth: true
        Layout.fillHeight: true
        radius: Theme.buttonRadius
        color: root.vm.BackgroundColor
        PlotView {
            id: view
            anchors.fill: parent
            anchors.margins: Theme.step
        }
    }

    Graph {
        visible: root.vm.HasFullResult
        plot: root.vm.GraphPlotModel
    }
    Graph {
        visible: root.vm.HasFullResult && root.vm.IsSplitView
        plot: root.vm.SplitGraphPlotModel
    }
}
