pragma ComponentBehavior: Bound
import QtQuick
import QtQuick.Layouts
import Orvo.Framework
import Orvo.Controls
import Orvo.Shaft

// The limits of a tolerance table for the coupling's speed, one row for each grade.
ColumnLayout {
    id: root

    required property ShaftCouplingToleranceTableVM vm

    component Cell: PlainText {
        Layout.preferredWidth: 112
        horizontalAlignment: Text.AlignRight
    }

    spacing: 4

    RowLayout {
        PlainText {
            Layout.fillWidth: true
            text: root.vm.RPM > 0 ? Units.Current.Frequency(root.vm.RPM, Enum.Classification.Small) + " "
                                    + Units.Current.Unit(Enum.Quantity.Frequency, Enum.Classification.Small) : ""
            color: Theme.soft
            font.pixelSize: Theme.smallText
        }
        Cell {
            text: qsTrId("SelectedTolerance_Offset").toUpperCase() + "\n" + Units.Current.Unit(Enum.Quantity.Length, Enum.Classification.Small)
            color: Theme.soft
            font.pixelSize: Theme.smallText
        }
        Cell {
            text: qsTrId("SelectedTolerance_Angle").toUpperCase() + "\n" + Units.Current.Unit(Enum.Quantity.Angle, Enum.Classification.Small)
            color: Theme.soft
            font.pixelSize: Theme.smallText
        }
    }
    LayoutRepeater {
        model: root.vm.OffsetAngleTolerances
        RowLayout {
            id: row
            required property OffsetAngleToleranceVM modelData

            GradeMark { grade: row.modelData.Grading; color: row.modelData.Color }
            PlainText {
                Layout.fillWidth: true
                text: qsTrId(row.modelData.GradingKey)
                font.pixelSize: Theme.labelText
            }
            Cell { text: Units.Current.Limit(row.modelData.Offset, Enum.Quantity.Length) }
            Cell { text: Units.Current.Limit(row.modelData.Angle, Enum.Quantity.Angle) }
        }
    }
}
