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
        color: root.vm.HasFullResult ? root.vm.BackgroundColor : "transparent"
        PlotView {
            id: view
            anchors.fill: parent
            anchors.margins: Theme.step
            visible: root.vm.HasFullResult
        }
        PlainText {
            anchors.centerIn: parent
            width: parent.width - 64
            text: root.vm.MissingDistances
            color: Theme.soft
            horizontalAlignment: Text.AlignHCenter
            wrapMode: Text.Wrap
        }
    }

    Graph {
        plot: root.vm.GraphPlotModel
    }
    Graph {
        visible: root.vm.IsSplitView
        plot: root.vm.SplitGraphPlotModel
    }
}
