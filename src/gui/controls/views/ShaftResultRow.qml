pragma ComponentBehavior: Bound
import QtQuick
import Orvo.Framework
import Orvo.Controls

// The four values of a coupling result in equal columns. The header names their direction, kind and unit.
Row {
    id: root

    property resultValues result
    // The result that the table's heading is for. A value of another quantity has its own unit below it.
    property resultValues heading: result
    property bool showHeader: true
    // False leaves only the header, for the top of a table.
    property bool showValues: true
    property resultSymbols symbols
    // The ends of a spacer shaft, "A" and "B".
    property string result1End
    property string result2End
    property string verticalName: qsTrId("ResultRow_Vertical")
    property string horizontalName: qsTrId("ResultRow_Horizontal")

    width: 560

    Repeater {
        model: 4
        Column {
            id: cell
            required property int index
            readonly property int quantity: root.result.IsAngleAt(index) ? Enum.Quantity.Angle : Enum.Quantity.Length
            anchors.verticalCenter: parent ? parent.verticalCenter : undefined
            width: root.width / 4
            opacity: root.symbols.IconAt(index) === "" ? 0 : 1

            Row {
                anchors.right: parent.right
                anchors.rightMargin: 4
                visible: root.showHeader
                spacing: 6
                Column {
                    PlainText {
                        anchors.right: parent.right
                        text: ((cell.index < 2 ? root.verticalName : root.horizontalName) + " " + (cell.index % 2 === 0 ? root.result1End : root.result2End)).trim()
                        font.pixelSize: Theme.labelText
                        font.weight: Font.Medium
                    }
                    PlainText {
                        anchors.right: parent.right
                        text: Units.Current.Unit(cell.quantity, Enum.Classification.Small)
                        color: Theme.soft
                        font.pixelSize: Theme.smallText
                    }
                }
                ResultIcon {
                    width: 32
                    height: 40
                    icon: root.symbols.IconAt(cell.index)
                    scaleX: root.symbols.ScaleXAt(cell.index)
                    scaleY: root.symbols.ScaleYAt(cell.index)
                    color: Theme.soft
                }
            }
            Row {
                anchors.right: parent.right
                anchors.rightMargin: 8
                visible: root.showValues
                spacing: 10
                Column {
                    NumberText {
                        anchors.right: parent.right
                        value: Units.Current.Text(root.result.ValueAt(cell.index), cell.quantity, Enum.Classification.Small)
                        size: FontSizes.Header2
                    }
                    PlainText {
                        anchors.right: parent.right
                        visible: root.heading.IsAngleAt(cell.index) !== root.result.IsAngleAt(cell.index)
                        text: Units.Current.Unit(cell.quantity, Enum.Classification.Small)
                        color: Theme.soft
                        font.pixelSize: Theme.smallText
                    }
                }
                GradeMark {
                    anchors.verticalCenter: parent.verticalCenter
                    grade: color.a === 0 ? -2 : root.result.GradeAt(cell.index)
                    color: root.result.ColorAt(cell.index)
                }
            }
        }
    }
}
