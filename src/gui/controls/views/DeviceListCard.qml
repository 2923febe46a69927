import QtQuick
import Orvo.Framework
import Orvo.Controls

// The devices for one slot, for a page: under the slot's name, with space for a button in the upper right corner.
Card {
    id: root
    required property DeviceListWidgetVM vm

    Rectangle {
        id: badge
        x: 16
        y: 16
        width: Math.max(44, name.implicitWidth + 24)
        height: 44
        radius: Theme.buttonRadius
        color: Theme.dark
        PlainText {
            id: name
            anchors.centerIn: parent
            text: root.vm.Name
            color: Theme.card
            font.pixelSize: Theme.titleText
            font.weight: Font.Bold
        }
    }
    PlainText {
        x: badge.x + badge.width + 16
        width: root.width - x - 64
        height: 76
        verticalAlignment: Text.AlignVCenter
        text: qsTrId("DeviceList_Title")
        font.weight: Font.Medium
    }
    DeviceListWidget {
        x: 1
        y: 76
        width: parent.width - 2
        height: parent.height - y - 1
        showName: false
        vm: root.vm
    }
}
