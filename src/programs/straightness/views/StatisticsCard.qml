pragma ComponentBehavior: Bound
import QtQuick
import QtQuick.Layouts
import Orvo.Framework
import Orvo.Straightness

Card {
    id: root

    required property ResultPageVM vm
    readonly property string valueUnit: Units.Current.Unit(Enum.Quantity.Length, Enum.Classification.Small)

    Column {
        x: Theme.gap
        width: parent.width - 2 * x

        RowLayout {
            width: parent.width
            height: 60

            ColumnLayout {
                Layout.fillWidth: false
                Layout.preferredWidth: 180
                spacing: 0

                PlainText {
                    text: qsTrId("Straightness_Result_Statistics")
                    font.weight: Font.Medium
                }
                PlainText {
                    visible: !root.vm.ResultTable.ShowName
                    text: qsTrId("Straightness_Result_PlusIsHigh")
                    color: Theme.soft
                    font.pixelSize: Theme.smallText
                }
            }
            TableCell { isHeading: true; value: qsTrId("Vertical_Short") + "\n" + root.valueUnit }
            TableCell { isHeading: true; value: qsTrId("Horizontal_Short") + "\n" + root.valueUnit }
        }
        Repeater {
            model: root.vm.StatItems
            Item {
                id: line

                required property StatItemVM modelData

                width: root.width - 2 * Theme.gap
                height: 56

                Hairline {}
                RowLayout {
                    anchors.fill: parent

                    PlainText {
                        Layout.preferredWidth: 180
                        text: qsTrId(line.modelData.Title)
                        color: Theme.soft
                        font.pixelSize: Theme.labelText
                    }
                    TableCell { value: Units.Current.Length(line.modelData.V, Enum.Classification.Small) }
                    TableCell { value: Units.Current.Length(line.modelData.H, Enum.Classification.Small) }
                }
            }
        }
    }
}
