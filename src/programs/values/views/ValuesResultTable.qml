pragma ComponentBehavior: Bound
import QtQuick
import QtQuick.Layouts
import Orvo.Framework
import Orvo.Controls
import Orvo.Values

// All saved values, the newest on top. Each has a line for every used slot, and its comment below them.
Card {
    id: root

    required property ResultPageVM vm
    readonly property ResultTableModel table: vm.SavedValuesView
    readonly property real slotLeft: 104
    readonly property real slotWidth: 24
    readonly property real buttonsWidth: 2 * Theme.touch + 64
    readonly property real columnWidth: Math.min(170, (width - slotLeft - slotWidth - buttonsWidth) / Math.max(1, table.ColumnNames.length))

    RowLayout {
        id: devices
        x: Theme.gap
        y: Theme.gap
        spacing: Theme.gap
        LayoutRepeater {
            model: root.vm.DeviceInfoVMs
            SlotDevice {
                required property DeviceInfoVM modelData
                visible: modelData.DeviceModel !== ""
                Layout.fillWidth: false
                Layout.preferredWidth: (root.width - Theme.gap) / 4 - Theme.gap
                device: modelData
            }
        }
    }
    Row {
        id: heading
        x: root.slotLeft + root.slotWidth
        anchors.top: devices.bottom
        anchors.topMargin: Theme.gap
        Repeater {
            model: root.table.ColumnNames
            Column {
                id: column
                required property int index
                required property string modelData
                width: root.columnWidth
                PlainText {
                    anchors.right: parent.right
                    text: column.modelData
                    font.pixelSize: Theme.labelText
                    font.weight: Font.Medium
                }
                PlainText {
                    anchors.right: parent.right
                    text: root.table.ColumnUnits[column.index] || ""
                    color: Theme.soft
                    font.pixelSize: Theme.smallText
                }
            }
        }
    }
    ListView {
        id: list
        anchors.fill: parent
        anchors.margins: 1
        anchors.topMargin: heading.y + heading.height + 4
        clip: true
        snapMode: ListView.SnapToItem
        boundsBehavior: Flickable.StopAtBounds
        model: root.table

        ScrollMark { parent: list; view: list }

        delegate: Item {
            id: row
            required property int pointNumber
            required property var lines
            required property string comment
            readonly property bool isWhole: y >= list.contentY - 1 && y + height <= list.contentY + list.height + 1

            // No row is cut through its digits.
            visible: isWhole || list.moving || height > list.height
            width: root.width - 2
            height: Math.max(Theme.touch + Theme.touchGap, texts.height + Theme.gap)

            Hairline {}
            PlainText {
                x: Theme.gap + 4
                y: texts.y + 4
                text: row.pointNumber
                font.weight: Font.Medium
            }
            Column {
                id: texts
                x: root.slotLeft
                anchors.verticalCenter: parent.verticalCenter
                Repeater {
                    model: row.lines.length
                    Row {
                        id: line
                        required property int index
                        Repeater {
                            model: row.lines[line.index]
                            PlainText {
                                required property int index
                                required property string modelData
                                width: index === 0 ? root.slotWidth : root.columnWidth
                                height: 32
                                horizontalAlignment: index === 0 ? Text.AlignLeft : Text.AlignRight
                                verticalAlignment: Text.AlignVCenter
                                text: NumericText.WithMinus(modelData)
                                color: index === 0 ? Theme.soft : Theme.ink
                                font.pixelSize: FontSizes.TableBody
                            }
                        }
                    }
                }
                PlainText {
                    width: row.width - root.slotLeft - root.buttonsWidth
                    visible: text !== ""
                    text: row.comment
                    color: Theme.soft
                    font.pixelSize: Theme.labelText
                    font.italic: true
                    wrapMode: Text.Wrap
                }
            }
            Row {
                anchors.right: parent.right
                anchors.rightMargin: Theme.gap
                anchors.verticalCenter: parent.verticalCenter
                spacing: Theme.gap
                IconButton {
                    // A finished measurement takes no new comment.
                    opacity: Gui.IsEditable || row.comment !== "" ? 1 : 0
                    enabled: opacity > 0
                    icon: "Icon.Comment"
                    text: Converters.StringFormat(qsTrId("Values_Result_Comment"), row.pointNumber)
                    command: root.vm.CommentCommand
                    parameter: row.pointNumber
                }
                IconButton {
                    icon: "Icon.Delete"
                    text: Converters.StringFormat(qsTrId("Values_Result_Delete"), row.pointNumber)
                    command: root.vm.DeleteValueByIndex
                    parameter: row.pointNumber
                }
            }
        }
    }
}
