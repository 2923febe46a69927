import QtQuick
import Orvo.Framework
import Orvo.Menu

// One tile. A program is a card with its icon on colour; a tool is a flat button. A tile that is not offered takes no
// space.
Tappable {
    id: root

    required property MenuItem item
    required property MainMenuViewModel vm
    readonly property color ink: item.Background === "" ? Theme.dark : Theme.card

    height: item.IsLarge ? 200 : 112
    visible: item.IsOffered
    text: item.TranslationKey === "" ? "" : qsTrId(item.TranslationKey)
    command: vm.MenuCommand
    parameter: item
    GM.path: "mainmenu/" + item.GuiManagerPath

    Card {
        anchors.fill: parent
        visible: root.item.IsLarge
        color: root.pressed ? Theme.pressed(Theme.card) : Theme.card

        Rectangle {
            x: 24
            y: 24
            width: 80
            height: 80
            radius: Theme.cardRadius
            color: Theme.softActive
            Icon {
                anchors.centerIn: parent
                icon: root.item.Icon
                size: 60
            }
        }
        Icon {
            x: parent.width - 50
            y: 22
            visible: root.item.IsGroup
            icon: "Icon.Chevron.Right"
            color: Theme.soft
        }
        PlainText {
            x: 24
            y: 146
            width: parent.width - 2 * x
            text: root.text
            font.pixelSize: Theme.titleText
            font.weight: Font.Medium
        }
    }
    Rectangle {
        anchors.fill: parent
        visible: !root.item.IsLarge
        radius: Theme.cardRadius
        color: root.pressed ? Theme.pressed(fill) : fill
        readonly property color fill: root.item.Background === "" ? Theme.sand : root.item.Background

        Row {
            anchors.centerIn: parent
            spacing: 16
            Icon {
                anchors.verticalCenter: parent.verticalCenter
                visible: root.item.Icon !== ""
                icon: root.item.Icon
                color: root.ink
                size: IconSizes.Medium
            }
            PlainText {
                anchors.verticalCenter: parent.verticalCenter
                visible: text !== ""
                text: root.text
                font.weight: Font.Medium
            }
        }
    }
}
