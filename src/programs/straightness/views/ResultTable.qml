pragma ComponentBehavior: Bound
import QtQuick
import QtQuick.Layouts
import Orvo.Framework
import Orvo.Controls
import Orvo.Straightness

// The points with their values, their judgement and their role as reference.
Card {
    id: root

    required property ResultTableVM vm
    // The distance of the active row can be changed, and each that another point has, too.
    property bool editsDistances: false
    property int nextIndex: -1
    readonly property string valueUnit: Units.Current.Unit(Enum.Quantity.Length, Enum.Classification.Small)
    readonly property real numberWidth: 38

    // Invisible for a point without a value, but still as wide, so that the column stays aligned.
    component Judgement: GradeMark {
        property double value
        property bool isWithin
        grade: isNaN(value) ? -2 : isWithin ? 1 : -1
    }

    RowLayout {
        id: heading
        x: Theme.gap + 1
        width: parent.width - 2 * x
        height: 60
        spacing: Theme.step

        PlainText {
            Layout.preferredWidth: root.numberWidth
            text: qsTrId("Straightness_Table_Number")
            color: Theme.soft
            font.pixelSize: Theme.smallText
        }
        TableCell {
            Layout.preferredWidth: 200
            visible: root.vm.ShowName
            isHeading: true
            horizontalAlignment: Text.AlignLeft
            value: qsTrId("NameField_Name")
        }
        TableCell {
            isHeading: true
            rightPadding: 10
            value: qsTrId("Straightness_Table_Distance") + "\n" + Units.Current.Unit(Enum.Quantity.Length, Enum.Classification.Medium)
        }
        TableCell {
            Layout.preferredWidth: 80
            isHeading: true
            value: qsTrId("Vertical_Short") + "\n" + root.valueUnit
        }
        GradeMark { visible: root.vm.UseVerticalTolerance }
        TableCell {
            Layout.preferredWidth: 80
            isHeading: true
            value: qsTrId("Horizontal_Short") + "\n" + root.valueUnit
        }
        GradeMark { visible: root.vm.UseHorizontalTolerance }
        TableCell {
            Layout.fillWidth: false
            Layout.preferredWidth: Theme.touch
            Layout.rightMargin: -Theme.step
            visible: root.vm.RefColumnActive
            isHeading: true
            horizontalAlignment: Text.AlignHCenter
            value: qsTrId("Straightness_Table_Reference")
        }
    }
    RowList {
        anchors { left: parent.left; right: parent.right; top: heading.bottom; leftMargin: 1; rightMargin: 1 }
        room: parent.height - heading.height - Theme.step
        model: root.vm.Rows
        activeIndex: root.vm.ActiveIndex
        nextIndex: root.nextIndex
        emptyText: qsTrId("Straightness_Table_Empty")
        delegate: TableRow {
            id: line

            required property ResultTableRow modelData
            required property int index

            width: root.width - 2
            isActive: index === root.vm.ActiveIndex
            isNext: index === root.nextIndex
            command: root.vm.SelectRowCommand
            parameter: index

            PlainText {
                Layout.preferredWidth: root.numberWidth
                text: line.modelData.Number
                color: Theme.soft
                GM.path: "straightness/row" + line.modelData.Index
            }
            PlainText {
                Layout.fillWidth: true
                Layout.preferredWidth: 200
                visible: root.vm.ShowName
                text: line.modelData.Name
            }
            DistanceCell {
                id: distance
                table: root.vm
                row: line.modelData
                isEditable: root.editsDistances && (line.isActive || distance.isRefused)
            }
            TableCell {
                Layout.preferredWidth: 80
                value: Units.Current.Length(line.modelData.V, Enum.Classification.Small)
            }
            Judgement {
                visible: root.vm.UseVerticalTolerance
                value: line.modelData.V
                isWithin: line.modelData.VerticalWithinTolerance
            }
            TableCell {
                Layout.preferredWidth: 80
                value: Units.Current.Length(line.modelData.H, Enum.Classification.Small)
            }
            Judgement {
                visible: root.vm.UseHorizontalTolerance
                value: line.modelData.H
                isWithin: line.modelData.HorizontalWithinTolerance
            }
            IconButton {
                Layout.rightMargin: -Theme.step
                visible: root.vm.RefColumnActive
                enabled: line.modelData.CanToggleReference
                text: Converters.StringFormat(qsTrId("Straightness_Table_ToggleReference"), line.modelData.Number)
                icon: line.modelData.IsReference ? "Icon.Checkbox.On" : "Icon.Checkbox.Off"
                command: root.vm.SetRefPointCommand
                parameter: line.modelData.Index
            }
        }
    }
    DistanceKeypad { table: root.vm }
}
