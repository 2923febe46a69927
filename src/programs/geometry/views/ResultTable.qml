pragma ComponentBehavior: Bound
import QtQuick
import Orvo.Framework
import Orvo.Geometry

// A column for each row of the grid. Points to which a reference point cannot be moved are dimmed.
Flickable {
    id: root

    required property ResultTableVM vm
    readonly property int rowCount: Math.max(1, vm.ResultPoints.Count / 2)

    contentHeight: grid.height
    clip: true
    interactive: contentHeight > height + 1
    boundsBehavior: Flickable.StopAtBounds

    Grid {
        id: grid
        flow: Grid.TopToBottom
        columns: 2
        columnSpacing: Theme.touchGap
        rowSpacing: root.rowCount > 6 ? 4 : Theme.touchGap

        Repeater {
            model: root.vm.ResultPoints

            Tappable {
                id: point

                required property ResultPointVM modelData
                required property int index

                width: (root.width - grid.columnSpacing) / 2
                height: Math.max(Theme.touch, Math.min(84, (root.height + grid.rowSpacing) / root.rowCount - grid.rowSpacing))
                enabled: root.vm.CanSetCustomRef && Gui.IsEditable && modelData.PossibleAsRefPoint
                opacity: modelData.PossibleAsRefPoint ? 1 : 0.35
                onClicked: root.vm.OnResultPointClicked(index)
                GM.path: "result/" + modelData.MeasurementPoint

                Rectangle {
                    anchors.fill: parent
                    radius: Theme.buttonRadius
                    color: point.modelData.IsPickedUp ? Theme.card : point.modelData.IsReference ? Theme.softActive : point.pressed ? Theme.sand : Theme.page
                    border.width: point.modelData.IsPickedUp ? 3 : 0
                    border.color: Theme.active
                }
                Row {
                    x: 12
                    anchors.verticalCenter: parent.verticalCenter
                    spacing: 4

                    PlainText { text: point.modelData.MeasurementPoint }
                    Icon {
                        anchors.verticalCenter: parent.verticalCenter
                        visible: point.modelData.IsReference
                        icon: point.modelData.IsPickedUp ? "Icon.Twist.ReferencePoint.Unlocked" : "Icon.Twist.ReferencePoint.Locked"
                        size: 22
                    }
                }
                NumberText {
                    anchors { right: parent.right; verticalCenter: parent.verticalCenter; rightMargin: 12 }
                    value: Units.Current.Length(point.modelData.Value, Enum.Classification.Small)
                    size: 32
                    room: point.width - 80
                    transformOrigin: Item.Right
                }
            }
        }
    }
}
