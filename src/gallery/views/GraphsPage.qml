pragma ComponentBehavior: Bound
import QtQuick
import QtQuick.Layouts
import Orvo.Framework
import Orvo.Plot
import Orvo.Gallery

// The graph widget: with statistics, with check boxes only, and borderless.
Rectangle {
    color: Theme.page
    GridLayout {
        anchors.fill: parent
        anchors.margins: Theme.edge
        columns: 2
        rowSpacing: Theme.gap
        columnSpacing: Theme.gap
        Repeater {
            model: PlotSamples.Graphs
            GraphWidget {
                required property int index
                required property GraphWidgetVM modelData
                Layout.fillWidth: true
                Layout.fillHeight: true
                vm: modelData
                title: ["Lines", "Columns", "", "5000 values"][index]
                showStats: index !== 1
                borderless: index === 2
            }
        }
    }
}
