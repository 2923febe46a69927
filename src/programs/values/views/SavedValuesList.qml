pragma ComponentBehavior: Bound
import QtQuick
import Orvo.Framework
import Orvo.Values

// The recorded rows, the newest on top. More than four columns take several lines a row, and each value then has
// its name beside it.
Card {
    id: root
    required property SavedValuesModel vm

    readonly property int columnCount: vm.Columns.length
    readonly property bool hasHeader: columnCount <= 4
    readonly property int perLine: hasHeader ? columnCount : 2
    readonly property int lineCount: perLine > 0 ? Math.ceil(columnCount / perLine) : 1
    readonly property real numberWidth: 52
    readonly property real columnWidth: (width - numberWidth - 18) / Math.max(1, perLine)

    component Cells: Grid {
        id: cells
        property alias texts: repeater.model
        property color color: Theme.ink
        property real size: Theme.bodyText
        x: root.numberWidth
        columns: Math.max(1, root.perLine)
        Repeater {
            id: repeater
            PlainText {
                id: cell
                required property int index
                required property string modelData
                width: root.columnWidth
                horizontalAlignment: Text.AlignRight
                text: NumericText.WithMinus(modelData)
                color: cells.color
                font.pixelSize: cells.size

                PlainText {
                    x: 46
                    anchors.baseline: cell.baseline
                    text: root.hasHeader ? "" : root.vm.Columns[cell.index] ?? ""
                    color: Theme.soft
                    font.pixelSize: Theme.smallText
                }
            }
        }
    }

    PlainText {
        id: title
        x: 20
        y: 22
        text: qsTrId("Values_Recorded")
        font.weight: Font.Medium
    }
    PlainText {
        anchors.baseline: title.baseline
        x: title.x + title.width + 10
        text: root.vm.Count
        color: Theme.soft
        GM.path: "values/count"
    }
    PlainText {
        anchors.centerIn: parent
        width: parent.width - 80
        visible: root.vm.Count === 0
        text: qsTrId("Values_Recorded_None")
        color: Theme.soft
        horizontalAlignment: Text.AlignHCenter
        wrapMode: Text.Wrap
    }
    Cells {
        id: header
        y: 70
        visible: root.vm.Count > 0 && root.hasHeader
        texts: root.vm.Columns
        color: Theme.soft
        size: Theme.smallText
    }
    ListView {
        id: list
        x: 1
        y: header.y + (root.hasHeader ? header.height + 4 : 0)
        width: parent.width - 2
        height: parent.height - y - 1
        clip: true
        snapMode: ListView.SnapToItem
        boundsBehavior: Flickable.StopAtBounds
        model: root.vm

        ScrollMark { parent: list; view: list; x: list.width - width - 2; width: 4 }

        delegate: Rectangle {
            id: row
            required property int index
            required property int number
            required property var texts

            readonly property bool isWhole: y >= list.contentY - 1 && y + height <= list.contentY + list.height + 1

            // Half a row would look like one of fewer units.
            visible: isWhole || list.moving || height > list.height
            width: ListView.view ? ListView.view.width : 0
            height: 32 + 28 * root.lineCount
            color: Qt.alpha(Theme.softActive, index === 0 ? 0.35 : 0)

            Hairline {}
            PlainText {
                x: 19
                anchors.verticalCenter: parent.verticalCenter
                text: row.number
                color: Theme.soft
                font.pixelSize: Theme.labelText
            }
            Cells {
                anchors.verticalCenter: parent.verticalCenter
                texts: row.texts
            }
        }
    }
}
