import QtQuick
import QtQuick.Layouts
import Orvo.Framework
import Orvo.Plot
import Orvo.Gallery

// Plain plots: styled with annotations, live, and over time with the markers of an interval.
Rectangle {
    color: Theme.card
    GridLayout {
        anchors.fill: parent
        anchors.margins: Theme.edge
        columns: 2
        rowSpacing: Theme.gap
        columnSpacing: Theme.gap
        PlotView {
            Layout.fillWidth: true
            Layout.fillHeight: true
            vm: PlotSamples.Plots[0] as PlotVM
        }
        PlotView {
            Layout.fillWidth: true
            Layout.fillHeight: true
            vm: PlotSamples.Plots[2] as PlotVM
        }
        PlotView {
            id: trend
            Layout.columnSpan: 2
            Layout.fillWidth: true
            Layout.fillHeight: true
            vm: PlotSamples.Plots[1] as PlotVM
            GraphStartStopBar {
                anchors.fill: parent
                barsEnabled: true
                wrappingCanvasLeft: trend.plotArea.x
                dragableAreaWidth: trend.plotArea.width
                wrappingCanvasTopBottomMargin: trend.plotArea.y
                startMarkerPosition: 0.1
                endMarkerPosition: 0.8
            }
        }
    }
}
