pragma ComponentBehavior: Bound
import QtQuick
import Orvo.Framework

Rectangle {
    id: page
    color: Theme.page

    GridView {
        id: grid
        anchors.fill: parent
        anchors.margins: Theme.edge
        cellWidth: 77
        cellHeight: 54
        model: Icons.Keys
        delegate: Item {
            required property string modelData
            width: grid.cellWidth
            height: grid.cellHeight
            Icon { width: parent.width; icon: parent.modelData; size: 26 }
            PlainText {
                y: 30
                width: parent.width - 4
                horizontalAlignment: Text.AlignHCenter
                elide: Text.ElideLeft
                text: parent.modelData.replace("Icon.", "")
                font.pixelSize: 10
            }
        }
    }
}
