pragma ComponentBehavior: Bound
import QtQuick
import QtQuick.Layouts
import Orvo.Framework
import Orvo.Plot

// A graph on a card. Below it, one row for each series: a check box that shows or hides it, and its statistics.
Card {
    id: root

    required property GraphWidgetVM vm
    property string title
    // Shown beside the title.
    property alias subtitleAreaContent: subtitleArea.data
    property bool showStats: false
    // Only the plot: no card and no check boxes.
    property bool borderless: false
    readonly property real statWidth: (width - 190) / 4

    color: borderless ? "transparent" : Theme.card
    border.width: borderless ? 0 : 1

    component Statistic: PlainText {
        Layout.preferredWidth: root.statWidth
        visible: root.showStats
        horizontalAlignment: Text.AlignRight
        fontSizeMode: Text.HorizontalFit
        minimumPixelSize: 12
    }
    component Heading: Statistic {
        color: Theme.soft
        font.pixelSize: Theme.smallText
    }

    ColumnLayout {
        anchors.fill: parent
        anchors.margins: root.borderless ? 0 : Theme.gap
        anchors.bottomMargin: root.borderless ? 0 : Theme.step
        spacing: 0

        RowLayout {
            Layout.bottomMargin: Theme.step
            visible: root.title !== "" || subtitleArea.children.length > 0
            spacing: Theme.gap
            PlainText {
                visible: text !== ""
                text: root.title
                font.pixelSize: Theme.titleText
                font.weight: Font.Medium
            }
            RowLayout {
                id: subtitleArea
                spacing: Theme.touchGap
            }
        }
        PlotView {
            Layout.fillWidth: true
            Layout.fillHeight: true
            vm: root.vm
        }
        RowLayout {
            Layout.alignment: Qt.AlignRight
            Layout.topMargin: Theme.step
            visible: root.showStats && !root.borderless
            spacing: 0
            Repeater {
                model: ["Graph_Minimum", "Graph_Maximum", "Graph_Average", "Graph_StandardDeviation"]
                Heading {
                    required property string modelData
                    text: qsTrId(modelData)
                }
            }
        }
        LayoutRepeater {
            model: root.borderless ? [] : root.vm.Series

            Tappable {
                id: row
                required property DataSeriesVM modelData
                // Null for a moment while the series are replaced.
                readonly property bool isUsed: modelData ? modelData.Use : false

                Layout.fillWidth: true
                visible: text !== ""
                text: modelData ? modelData.Key : ""
                onClicked: {
                    modelData.Use = !isUsed;
                    root.vm.CheckedCommand.Execute();
                }

                Hairline {}
                RowLayout {
                    anchors.fill: parent
                    spacing: 0
                    Rectangle {
                        implicitWidth: 32
                        implicitHeight: 32
                        radius: 6
                        color: row.isUsed ? border.color : "transparent"
                        border.width: 3
                        border.color: row.modelData ? row.modelData.Color : "transparent"
                        Icon {
                            anchors.centerIn: parent
                            visible: row.isUsed
                            icon: "Icon.Ok"
                            size: IconSizes.Smallest
                        }
                    }
                    NumberText {
                        Layout.leftMargin: Theme.touchGap
                        Layout.fillWidth: true
                        value: row.text
                        unit: row.modelData ? row.modelData.UnitText : ""
                        size: Theme.bodyText
                        room: width
                    }
                    LayoutRepeater {
                        model: row.modelData && root.showStats ? [row.modelData.MinimumValue, row.modelData.MaximumValue, row.modelData.AverageValue, row.modelData.StandardDeviation] : []
                        Statistic {
                            required property string modelData
                            text: NumericText.WithMinus(modelData)
                        }
                    }
                }
            }
        }
    }
}
