pragma ComponentBehavior: Bound
import QtQuick
import QtQuick.Layouts
import Orvo.Framework
import Orvo.Shaft

// The single values of a measurement with the error that each leaves. A value can be removed.
Item {
    id: root

    required property MeasurementDetailsVM vm
    readonly property var values: vm.ValuesWithError
    readonly property real numberWidth: 36
    readonly property real cellWidth: (width - numberWidth - Theme.touch - Theme.step) / 3

    component Cell: PlainText {
        Layout.preferredWidth: root.cellWidth
        horizontalAlignment: Text.AlignRight
    }

    RowLayout {
        id: heading
        x: root.numberWidth
        visible: list.count > 0
        spacing: 0
        LayoutRepeater {
            model: [qsTrId("Details_Value_Position") + "\n°", qsTrId("Details_Value_OffsetError") + "\n" + Units.Current.Unit(Enum.Quantity.Length, Enum.Classification.Small), qsTrId("Details_Value_AngleError") + "\n" + Units.Current.Unit(Enum.Quantity.Angle, Enum.Classification.Small)]
            Cell {
                required property string modelData
                Layout.alignment: Qt.AlignBottom
                text: modelData
                wrapMode: Text.Wrap
                color: Theme.soft
                font.pixelSize: Theme.smallText
            }
        }
    }
    onValuesChanged: {
        place.keep();
        list.model = values;
        place.restore();
    }

    ScrollPlace { id: place; view: list }

    ListView {
        id: list
        anchors.fill: parent
        anchors.topMargin: heading.height + 4
        clip: true
        boundsBehavior: Flickable.StopAtBounds

        delegate: Item {
            id: row
            required property var modelData
            width: root.width
            height: Theme.touch + Theme.touchGap

            Rectangle {
                width: parent.width
                height: Theme.hairline
                color: Theme.sand
            }
            RowLayout {
                anchors.fill: parent
                spacing: 0
                PlainText {
                    Layout.preferredWidth: root.numberWidth
                    text: row.modelData.Index
                    color: Theme.soft
                }
                LayoutRepeater {
                    model: [String(Math.round(row.modelData.Angle)), Units.Current.Text(row.modelData.OffsetError, Enum.Quantity.Length, Enum.Classification.Small), Units.Current.Text(row.modelData.AngleError, Enum.Quantity.Angle, Enum.Classification.Small)]
                    Cell {
                        required property string modelData
                        text: NumericText.WithMinus(modelData)
                    }
                }
                IconButton {
                    Layout.leftMargin: Theme.step
                    icon: "Icon.Delete"
                    text: Converters.StringFormat(qsTrId("Details_Value_Remove"), row.modelData.Index)
                    command: root.vm.DeleteCommand
                    parameter: row.modelData.Index
                }
            }
        }
    }
}
