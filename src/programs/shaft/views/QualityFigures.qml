pragma ComponentBehavior: Bound
import QtQuick
import QtQuick.Layouts
import Orvo.Framework

// The figures of merit of a measurement, each with a bar.
Column {
    id: root

    // As in MeasurementDetailsVM.Quality.
    required property var figures
    property real rowHeight: 36

    Repeater {
        model: root.figures
        RowLayout {
            id: row
            required property var modelData
            width: root.width
            height: root.rowHeight
            spacing: Theme.touchGap

            PlainText {
                Layout.fillWidth: true
                text: row.modelData.Label
                font.pixelSize: row.modelData.IsTotal ? Theme.bodyText : Theme.labelText
                font.weight: row.modelData.IsTotal ? Font.Medium : Font.Normal
            }
            Rectangle {
                visible: row.modelData.IsPercent
                implicitWidth: 100
                implicitHeight: 10
                radius: 5
                color: Theme.sand
                Rectangle {
                    width: Math.max(0, Math.min(100, row.modelData.Value || 0))
                    height: parent.height
                    radius: parent.radius
                    color: row.modelData.IsTotal ? Theme.dark : Theme.soft
                }
            }
            PlainText {
                Layout.preferredWidth: 64
                horizontalAlignment: Text.AlignRight
                text: !isFinite(row.modelData.Value) ? "---" : row.modelData.IsPercent ? Math.round(row.modelData.Value) + " %" : row.modelData.Value.toFixed(1)
                font.weight: row.modelData.IsTotal ? Font.Medium : Font.Normal
            }
        }
    }
}
