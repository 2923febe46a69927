import QtQuick
import QtQuick.Layouts
import Orvo.Framework
import Orvo.Dialogs
import Orvo.Controls
import Orvo.Plot
import Orvo.Trend

// The two graphs with their markers at the left, the four values at the right.
PageView {
    id: root

    required property MeasurementPageVM vm
    readonly property bool isStopped: vm.MeasurementWasStarted && !vm.AutoRecord
    readonly property bool isLosingValues: vm.AutoRecord && vm.Warning !== ""

    GM.path: "trend"

    RowLayout {
        spacing: Theme.gap

        Card {
            Layout.fillWidth: true
            Layout.fillHeight: true

            Column {
                id: graphs
                anchors { left: parent.left; right: parent.right; top: parent.top; bottom: message.top; topMargin: Theme.gap }

                PlotView {
                    id: offsetGraph
                    width: graphs.width
                    height: graphs.height / 2
                    vm: root.vm.OffsetModel
                }
                PlotView {
                    id: angleGraph
                    width: graphs.width
                    height: graphs.height / 2
                    vm: root.vm.AngleModel
                }
            }
            GraphStartStopBar {
                y: graphs.y + offsetGraph.plotArea.y
                width: graphs.width
                height: graphs.height - offsetGraph.plotArea.y - Theme.step / 2
                visible: root.isStopped
                barsEnabled: root.vm.IntervalBarsEnabled
                wrappingCanvasLeft: angleGraph.plotArea.x
                dragableAreaWidth: angleGraph.plotArea.width
                onMoved: root.vm.DragMarkers(startMarkerPosition, endMarkerPosition)
                onDropped: root.vm.DropMarkers()
                GM.path: "trend/markers"

                // Dragging assigns the positions, which would remove plain bindings.
                Binding on startMarkerPosition { value: root.vm.GraphStartMarkerPositionRatio }
                Binding on endMarkerPosition { value: root.vm.GraphEndMarkerPositionRatio }
            }
            MessagePlace {
                id: message
                anchors { left: parent.left; right: parent.right; bottom: parent.bottom; margins: Theme.touchGap }
            }
        }
        Card {
            Layout.preferredWidth: root.column
            Layout.fillHeight: true

            ColumnLayout {
                anchors { fill: parent; margins: Theme.gap }
                spacing: Theme.touchGap

                RowLayout {
                    Layout.fillHeight: false
                    Layout.preferredHeight: 36
                    spacing: Theme.step

                    Icon {
                        visible: root.isLosingValues
                        icon: "Icon.Warning"
                        color: Theme.outside
                    }
                    PlainText {
                        Layout.fillWidth: true
                        font.weight: Font.Medium
                        text: root.isLosingValues ? root.vm.Warning
                            : root.isStopped ? qsTrId("Tremora_MeasurementPage_BetweenMarkers")
                            : root.vm.AutoRecord ? qsTrId("Tremora_MeasurementPage_SinceStart")
                            : qsTrId("Tremora_MeasurementPage_Live")
                    }
                }
                OffsetLabel {
                    Layout.fillWidth: true
                    Layout.fillHeight: true
                    vm: root.vm.OffsetResultV
                    title: qsTrId("Tremora_VerticalOffset")
                }
                OffsetLabel {
                    Layout.fillWidth: true
                    Layout.fillHeight: true
                    vm: root.vm.OffsetResultH
                    title: qsTrId("Tremora_HorizontalOffset")
                }
                GapLabel {
                    Layout.fillWidth: true
                    Layout.fillHeight: true
                    vm: root.vm.AngleResultV
                    title: qsTrId("Tremora_VerticalAngle")
                }
                GapLabel {
                    Layout.fillWidth: true
                    Layout.fillHeight: true
                    vm: root.vm.AngleResultH
                    title: qsTrId("Tremora_HorizontalAngle")
                }
            }
        }
    }

    actions: [
        PlainText {
            Layout.leftMargin: Theme.step
            text: qsTrId("Tremora_Interval")
            color: Theme.soft
        },
        SegmentedSwitch {
            Layout.preferredWidth: 330
            enabled: root.vm.CanChangeInterval
            options: root.vm.Intervals
            currentIndex: root.vm.CurrentIntervalIndex
            onChosen: index => root.vm.ChooseInterval(index)
        },
        PageAction {
            Layout.preferredWidth: 230
            visible: root.isStopped && Gui.IsEditable
            icon: "Icon.Start"
            text: qsTrId("Tremora_NewRecording")
            command: root.vm.ToggleTakingValues
            GM.path: "trend/restart"
        },
        // Why a new recording cannot start.
        PlainText {
            Layout.preferredWidth: 130
            visible: root.isStopped
            text: root.vm.Warning
            color: Theme.soft
            font.pixelSize: Theme.smallText
            wrapMode: Text.Wrap
        }
    ]
    mainAction: [
        MainAction {
            visible: root.vm.Missing !== ""
            icon: "Icon.Prepare"
            text: root.vm.Missing
            command: root.vm.PrepareCommand
            GM.path: "trend/prepare"
        },
        MainAction {
            visible: !root.isStopped && root.vm.Missing === ""
            icon: root.vm.AutoRecord ? "Icon.Stop" : "Icon.Start"
            text: root.vm.AutoRecord ? qsTrId("Values_Stop") : qsTrId("Values_Start")
            command: root.vm.ToggleTakingValues
            GM.path: "trend/toggle"

            // Starts the recording, and then stops it.
            SecondTapStopper {
                anchors.fill: parent
                isOpen: root.vm.AutoRecord
            }
        },
        MainAction {
            visible: root.isStopped
            icon: "ReportIcon"
            text: qsTrId("Report")
            command: root.vm.ReportCommand
            GM.path: "trend/report"
        }
    ]
}
