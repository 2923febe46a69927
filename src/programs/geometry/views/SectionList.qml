pragma ComponentBehavior: Bound
import QtQuick
import QtQuick.Layouts
import Orvo.Framework
import Orvo.Geometry

// All points with their readings. Flatness has them as they are in the grid; twist has a group for each section.
GridLayout {
    id: root

    required property MeasurementPageVM vm

    columns: 2
    columnSpacing: Theme.gap
    rowSpacing: Theme.step

    LayoutRepeater {
        model: root.vm.MeasurementSections

        RowLayout {
            id: section

            required property MeasurementListSectionRowObject modelData
            required property int index

            spacing: Theme.step
            Layout.preferredWidth: 1

            PlainText {
                visible: root.vm.IsTwist
                Layout.preferredWidth: 44
                text: section.modelData.SectionPath
                color: section.modelData.IsSelected ? Theme.ink : Theme.soft
                font.pixelSize: Theme.labelText
                font.weight: section.modelData.IsSelected ? Font.Bold : Font.Normal
            }
            GridLayout {
                columns: section.modelData.PointRows.Count / (root.vm.IsTwist ? 1 : 2)
                columnSpacing: root.vm.IsTwist ? Theme.step : Theme.touchGap
                rowSpacing: Theme.touchGap

                LayoutRepeater {
                    model: section.modelData.PointRows

                    Tappable {
                        id: point

                        required property MeasurementListPointRowObject modelData
                        required property int index

                        Layout.fillWidth: true
                        implicitHeight: 64
                        enabled: modelData.CanPress
                        onClicked: root.vm.RemeasurePoint(section.index, index)
                        GM.path: "measure/point" + section.index + "-" + index

                        Rectangle {
                            anchors.fill: parent
                            radius: Theme.buttonRadius
                            color: point.modelData.IsCurrentlyMeasured ? Theme.softActive : point.pressed ? Theme.sand : Theme.card
                            border.width: point.modelData.IsCurrentlyMeasured ? 3 : 1
                            border.color: point.modelData.IsCurrentlyMeasured ? Theme.active : Theme.sand
                        }
                        PlainText {
                            x: 10
                            y: 7
                            text: point.modelData.PointId
                            color: point.modelData.IsCurrentlyMeasured ? Theme.ink : Theme.soft
                            font.pixelSize: Theme.smallText
                        }
                        NumberText {
                            anchors { right: parent.right; bottom: parent.bottom; rightMargin: 10; bottomMargin: 6 }
                            visible: !isNaN(point.modelData.MeasuredVValue)
                            value: Units.Current.Length(point.modelData.MeasuredVValue, Enum.Classification.Small)
                            size: Theme.titleText
                            room: point.width - 18
                            transformOrigin: Item.Right
                        }
                    }
                }
            }
        }
    }
}
