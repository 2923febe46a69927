pragma ComponentBehavior: Bound
import QtQuick
import Orvo.Framework
import Orvo.Controls
import Orvo.Shaft

// The newest results of the coupling. The top row is the current measurement; "*" marks a result after adjusting.
Card {
    id: root

    required property QuickTableVM vm
    property bool hasThermalCompensation
    readonly property real numberWidth: 36
    readonly property real cellWidth: (width - numberWidth - Theme.step) / 4
    readonly property real rowHeight: 43

    function quantity(isAngle: bool): int {
        return isAngle ? Enum.Quantity.Angle : Enum.Quantity.Length;
    }

    implicitHeight: header.height + 4 * rowHeight + Theme.step

    Icon {
        x: Theme.step
        anchors.verticalCenter: header.verticalCenter
        visible: root.hasThermalCompensation
        icon: "ThermalIcon"
        size: 24
    }
    Row {
        id: header
        x: root.numberWidth
        height: 62

        Repeater {
            model: 4
            Column {
                id: title
                required property int index
                y: Theme.step
                width: root.cellWidth
                opacity: root.vm.Symbols.IconAt(index) === "" ? 0 : 1

                Row {
                    anchors.horizontalCenter: parent.horizontalCenter
                    spacing: 6
                    PlainText {
                        anchors.verticalCenter: parent.verticalCenter
                        text: ((title.index < 2 ? root.vm.VerticalShort : root.vm.HorizontalShort) + " " + root.vm.ResultEnds[title.index % 2]).trim()
                        font.weight: Font.Medium
                    }
                    ResultIcon {
                        width: 30
                        height: 30
                        icon: root.vm.Symbols.IconAt(title.index)
                        scaleX: root.vm.Symbols.ScaleXAt(title.index)
                        scaleY: root.vm.Symbols.ScaleYAt(title.index)
                        color: Theme.soft
                    }
                }
                PlainText {
                    width: parent.width - 4
                    horizontalAlignment: Text.AlignHCenter
                    fontSizeMode: Text.HorizontalFit
                    minimumPixelSize: 12
                    text: root.vm.CurrentResult ? Units.Current.Unit(root.quantity(root.vm.CurrentResult.Values.IsAngleAt(title.index)), Enum.Classification.Small) : ""
                    color: Theme.soft
                    font.pixelSize: Theme.smallText
                }
            }
        }
    }
    Column {
        x: 1
        y: header.height

        Repeater {
            model: root.vm.Results
            Rectangle {
                id: row
                required property QuickResultVM modelData
                required property int index
                width: root.width - 2
                height: root.rowHeight
                color: index === 0 ? Qt.alpha(Theme.softActive, 0.35) : "transparent"

                Rectangle { width: parent.width; height: Theme.hairline; color: Theme.sand }
                PlainText {
                    x: 12
                    anchors.verticalCenter: parent.verticalCenter
                    text: row.modelData.Index + (row.modelData.IsAdjusted ? "*" : "")
                    color: Theme.soft
                    font.pixelSize: Theme.labelText
                }
                Repeater {
                    model: 4
                    Item {
                        id: cell
                        required property int index
                        readonly property resultValues values: row.modelData.Values
                        readonly property bool isAngle: values.IsAngleAt(index)
                        x: root.numberWidth + index * width
                        width: root.cellWidth
                        height: row.height
                        opacity: root.vm.Symbols.IconAt(index) === "" ? 0 : 1

                        Column {
                            anchors { right: grade.left; rightMargin: 4; verticalCenter: parent.verticalCenter }

                            NumberText {
                                anchors.right: parent.right
                                transformOrigin: Item.Right
                                value: Units.Current.Text(cell.values.ValueAt(cell.index), root.quantity(cell.isAngle), Enum.Classification.Small)
                                size: Theme.bodyText
                                room: cell.width - grade.width - 8
                            }
                            // The heading has the unit of the newest result.
                            PlainText {
                                anchors.right: parent.right
                                width: cell.width - grade.width - 6
                                visible: root.vm.CurrentResult !== null && root.vm.CurrentResult.Values.IsAngleAt(cell.index) !== cell.isAngle
                                horizontalAlignment: Text.AlignRight
                                fontSizeMode: Text.HorizontalFit
                                text: Units.Current.Unit(root.quantity(cell.isAngle), Enum.Classification.Small)
                                color: Theme.soft
                                font.pixelSize: Theme.smallText
                                minimumPixelSize: 10
                            }
                        }
                        GradeMark {
                            id: grade
                            anchors { right: parent.right; verticalCenter: parent.verticalCenter }
                            width: 22
                            height: 22
                            grade: cell.values.GradeAt(cell.index)
                            color: cell.values.ColorAt(cell.index)
                        }
                    }
                }
            }
        }
    }
}
