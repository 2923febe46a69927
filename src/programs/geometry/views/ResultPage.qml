pragma ComponentBehavior: Bound
import QtQuick
import QtQuick.Layouts
import Orvo.Framework
import Orvo.Dialogs
import Orvo.Scene
import Orvo.Geometry

// The surface with its colour scale at the left, the values at the right, the reference modes in the bar.
PageView {
    id: root

    required property ResultPageVM vm
    readonly property string unit: Units.Current.Unit(Enum.Quantity.Length, Enum.Classification.Small)
    readonly property var modes: Array.from({ length: vm.AvailableReferenceModes.Count }, (_, index) => vm.AvailableReferenceModes.At(index))

    GM.path: "result"

    RowLayout {
        spacing: Theme.gap

        Card {
            Layout.fillWidth: true
            Layout.fillHeight: true

            SceneView {
                anchors { fill: parent; margins: 4 }
                scene: root.vm.Scene
                topInset: 80
                rightInset: legend.width
                bottomInset: Theme.touch + Theme.gap
            }
            Column {
                x: 20
                y: Theme.gap
                PlainText {
                    text: root.vm.AllPointsMeasured ? qsTrId("Result_PeakToPeak") : qsTrId("Geo_NotAllMeasured")
                    color: Theme.soft
                    font.pixelSize: Theme.labelText
                }
                NumberText {
                    value: Units.Current.Length(root.vm.Highest - root.vm.Lowest, Enum.Classification.Small)
                    unit: root.unit
                }
            }
            Column {
                id: legend
                anchors { right: parent.right; verticalCenter: parent.verticalCenter }
                width: 92
                spacing: Theme.step
                visible: !isNaN(root.vm.Highest)

                NumberText {
                    anchors.horizontalCenter: parent.horizontalCenter
                    value: Units.Current.Length(root.vm.Highest, Enum.Classification.Small)
                    size: Theme.labelText
                }
                Column {
                    anchors.horizontalCenter: parent.horizontalCenter
                    Repeater {
                        model: 60
                        Rectangle {
                            required property int index
                            width: 20
                            height: 4
                            color: root.vm.ColorOf(root.vm.Highest + (root.vm.Lowest - root.vm.Highest) * index / 59, root.vm.Lowest, root.vm.Highest)
                        }
                    }
                }
                NumberText {
                    anchors.horizontalCenter: parent.horizontalCenter
                    value: Units.Current.Length(root.vm.Lowest, Enum.Classification.Small)
                    size: Theme.labelText
                }
            }
            MessagePlace {
                anchors { left: parent.left; right: parent.right; bottom: parent.bottom; margins: Theme.gap }
            }
        }
        Card {
            Layout.preferredWidth: root.column
            Layout.fillHeight: true

            PlainText {
                x: 20
                y: Theme.gap
                text: Converters.StringFormat(qsTrId("Geo_Heights"), root.unit)
                font.weight: Font.Medium
            }
            ResultTable {
                anchors { fill: parent; margins: Theme.gap; topMargin: 56 }
                vm: root.vm.Table
            }
        }
    }

    actions: [
        SegmentedSwitch {
            Layout.preferredWidth: 2 * root.column + Theme.gap
            visible: root.modes.length > 1
            enabled: root.modes.some(mode => mode.IsEnabled)
            // Raw values need no complete measurement.
            onlyOption: root.modes.every(mode => mode.IsEnabled) ? -1 : 0
            options: root.modes.map(mode => qsTrId("Geo_ReferenceMode_" + mode.Name))
            icons: root.modes.map(mode => "Icon.Geo.ReferenceMode." + mode.Name)
            currentIndex: root.modes.findIndex(mode => mode.Selected)
            onChosen: index => root.vm.SetReferenceMode(index)
        },
        // A single mode is a button: in twist it restores the default points.
        LayoutRepeater {
            model: root.modes.length === 1 ? root.vm.AvailableReferenceModes : null

            PageAction {
                required property FlatnessReferenceModeButtonVM modelData

                enabled: modelData.IsEnabled
                selected: modelData.Selected
                icon: "Icon.Geo.ReferenceMode." + modelData.Name
                text: qsTrId("Geo_ReferenceMode_" + modelData.Name)
                onClicked: root.vm.SetReferenceMode(0)
                GM.path: "result/" + modelData.Name
            }
        }
    ]
    mainAction: MainAction {
        readonly property bool needsDistances: root.vm.AllPointsMeasured && root.vm.NeedsDistances

        icon: needsDistances ? "Icon.Prepare" : root.vm.AllPointsMeasured ? "ReportIcon" : "Icon.Measure"
        text: needsDistances ? qsTrId("ResultPage_EnterDistances") : root.vm.AllPointsMeasured ? qsTrId("Report") : qsTrId("Measure")
        command: needsDistances ? root.vm.PrepareCommand : root.vm.AllPointsMeasured ? root.vm.ReportCommand : root.vm.MeasureCommand
        GM.path: "result/next"
    }
}
