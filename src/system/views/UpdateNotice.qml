import QtQuick
import Orvo.Framework

// A success or a problem of a firmware update.
Rectangle {
    id: root

    property alias text: label.text
    property bool isGood: false

    implicitHeight: Math.max(Theme.touch, label.implicitHeight + 2 * Theme.touchGap)
    radius: Theme.buttonRadius
    color: isGood ? Theme.softOk : Theme.softOutside

    Icon {
        id: sign
        x: Theme.gap
        anchors.verticalCenter: parent.verticalCenter
        icon: root.isGood ? "Icon.Ok" : "Icon.Warning"
    }
    PlainText {
        id: label
        anchors.left: sign.right
        anchors.right: parent.right
        anchors.margins: Theme.gap
        anchors.verticalCenter: parent.verticalCenter
        wrapMode: Text.Wrap
    }
}
