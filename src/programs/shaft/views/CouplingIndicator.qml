import QtQuick
import Orvo.Framework

// The number of the current coupling between those of its neighbours. With commands, a tap on a neighbour selects it.
Rectangle {
    id: root

    property int active: 0
    property int count: 0
    property Command previous: null
    property Command next: null

    GM.path: "couplingindicator"

    component Neighbour: Tappable {
        id: neighbour
        property alias icon: chevron.icon

        width: 68
        height: Theme.touch
        visible: text !== ""
        enabled: command !== null
        Icon { id: chevron; x: icon === "Icon.Chevron.Left" ? 6 : 34; anchors.verticalCenter: parent.verticalCenter; visible: neighbour.enabled }
        PlainText { x: chevron.x > 6 ? 20 : 36; anchors.verticalCenter: parent.verticalCenter; text: neighbour.text; color: Theme.soft }
    }

    implicitWidth: 256
    implicitHeight: Theme.touch
    radius: height / 2
    color: Theme.sand

    Neighbour {
        text: root.active > 0 ? root.active : ""
        icon: "Icon.Chevron.Left"
        command: root.previous
        GM.path: "couplingindicator/previous"
    }
    Rectangle {
        anchors.centerIn: parent
        width: 128
        height: parent.height - 8
        radius: height / 2
        color: Theme.card
        PlainText {
            anchors.centerIn: parent
            text: qsTrId("ResultPage_CouplingLabel") + " " + (root.active + 1)
            font.weight: Font.Medium
        }
    }
    Neighbour {
        anchors.right: parent.right
        text: root.active + 1 < root.count ? root.active + 2 : ""
        icon: "Icon.Chevron.Right"
        command: root.next
        GM.path: "couplingindicator/next"
    }
}
