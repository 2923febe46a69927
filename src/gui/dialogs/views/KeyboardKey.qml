import QtQuick
import Orvo.Framework

// One key of a keypad: a digit, a value or an icon.
Tappable {
    id: root

    property string icon
    // The keys of a keyboard that press it too.
    property string keys
    readonly property color fill: icon === "" ? Theme.page : Theme.sand

    ButtonProperties.bindToKey: keys

    Rectangle {
        anchors.fill: parent
        radius: Theme.buttonRadius
        color: root.pressed ? Theme.pressed(root.fill) : root.fill
        border.width: 1
        border.color: Theme.sand
    }
    PlainText {
        anchors.centerIn: parent
        visible: root.icon === ""
        text: root.text
        font.pixelSize: 40
        font.weight: Font.Medium
    }
    Icon {
        anchors.centerIn: parent
        icon: root.icon
        color: Theme.ink
        size: IconSizes.Medium
    }
}
