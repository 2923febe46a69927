import QtQuick
import QtQuick.Layouts
import Orvo.Framework

// Aids for work on a layout: a tint for what is in each cell, single lines, and guide lines across the page.
Rectangle {
    color: Theme.page

    DebugGrid {
        anchors.fill: parent
        anchors.margins: Theme.edge
        columns: 3
        columnSpacing: Theme.gap
        rowSpacing: Theme.gap

        PlainText { text: "Gearbox 3, north hall"; Layout.columnSpan: 2 }
        CommandButton { text: "Zero all"; icon: "Icon.Zero"; Layout.fillWidth: true }
        Card {
            Layout.preferredWidth: 404
            Layout.fillWidth: true
            Layout.fillHeight: true
            Column {
                x: 18
                y: 18
                width: parent.width - 36
                spacing: Theme.touchGap
                PlainText { text: "Unit" }
                SegmentedSwitch { width: parent.width; options: ["mm", "inch"] }
                ToggleSwitch { checked: true }
            }
        }
        ColumnLayout {
            spacing: Theme.gap
            ValueBox { label: "Offset"; value: "-5.54"; unit: "mm"; Layout.preferredWidth: 404; Layout.fillWidth: true }
            ValueBox { label: "Angle"; value: "0.02"; unit: "mm/m"; Layout.preferredWidth: 404; Layout.fillWidth: true }
        }
        Card {
            id: card
            Layout.preferredWidth: 404
            Layout.fillWidth: true
            Layout.fillHeight: true
            DebugLine { to: Qt.point(card.width, card.height) }
            DebugLine { from: Qt.point(0, card.height); to: Qt.point(card.width, 0); lineWidth: 4; color: Theme.outside }
        }
        RowLayout {
            Layout.columnSpan: 3
            spacing: Theme.touchGap
            Repeater {
                model: 4
                CommandButton { required property int index; text: index + 1; Layout.fillWidth: true }
            }
        }
    }
    GuideLines {
        vertical: [1 / 3, 2 / 3]
        horizontal: [0.5]
    }
}
