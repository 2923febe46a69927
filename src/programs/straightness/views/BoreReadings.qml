pragma ComponentBehavior: Bound
import QtQuick
import QtQuick.Layouts
import Orvo.Framework
import Orvo.Straightness

// The readings of the active bore, and the centre that they give.
Card {
    id: root

    required property BoreCenterMeasurementPageVM vm
    readonly property string valueUnit: Units.Current.Unit(Enum.Quantity.Length, Enum.Classification.Small)

    Column {
        x: 20
        y: 16
        width: parent.width - 2 * x
        visible: root.vm.ResultTable.ActiveIndex >= 0

        PlainText {
            width: parent.width
            text: Converters.StringFormat(qsTrId("BoreCenter_MeasurementPage_Bore"), root.vm.ActiveResultTableRowIndex) + "  " + root.vm.ActiveResultTableRowName
            font.weight: Font.Medium
        }
        PlainText {
            text: Units.Current.Length(root.vm.ActiveResultTableRowDistance, Enum.Classification.Medium) + " " + Units.Current.Unit(Enum.Quantity.Length, Enum.Classification.Medium)
            color: Theme.soft
            font.pixelSize: Theme.smallText
        }
    }
    RowLayout {
        id: heading
        x: Theme.gap + 1
        y: 68
        width: parent.width - 2 * x
        height: 32
        spacing: Theme.step

        TableCell { isHeading: true; value: qsTrId("LiveDevice_Angle") + " (°)" }
        TableCell { isHeading: true; value: qsTrId("Vertical_Short") + " (" + root.valueUnit + ")" }
        TableCell { isHeading: true; value: qsTrId("BoreCenter_MeasurementPage_Deviation") }
    }
    RowList {
        anchors { left: parent.left; right: parent.right; top: heading.bottom; leftMargin: 1; rightMargin: 1 }
        room: centre.y - heading.y - heading.height - Theme.gap
        model: root.vm.MeasuredValues
        activeIndex: root.vm.SelectedValue
        delegate: TableRow {
            id: line

            required property StraightnessMeasurementValueRowVm modelData
            required property int index

            width: root.width - 2
            isActive: index === root.vm.SelectedValue
            onClicked: root.vm.SelectValue(index)

            TableCell { value: Units.Current.Angle(line.modelData.Angle, Enum.Classification.Degree1D) }
            TableCell { value: Units.Current.Length(line.modelData.V, Enum.Classification.Small) }
            TableCell { value: Units.Current.Length(line.modelData.Deviation, Enum.Classification.Small) }
        }
    }
    Row {
        id: centre
        x: 28
        y: parent.height - height - 24

        DirectionValue {
            width: (root.width - 40) / 2
            label: qsTrId("BoreCenter_MeasurementPage_Center") + " " + qsTrId("Vertical_Short")
            value: root.vm.CurrentVerticalResult
        }
        DirectionValue {
            width: (root.width - 40) / 2
            label: qsTrId("BoreCenter_MeasurementPage_Center") + " " + qsTrId("Horizontal_Short")
            value: root.vm.CurrentHorizontalResult
        }
    }
}
