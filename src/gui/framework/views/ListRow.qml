import QtQuick
import Orvo.Framework

// A row of a list or a card: icon, text with a second line, then what the row holds (a value, a switch, an arrow).
Tappable {
    id: root

    property string icon
    property string detail
    property bool selected: false
    // Hairline below; the last row of a card has none.
    property bool separated: true
    // The selected row stays readable while the list is disabled.
    readonly property real textOpacity: usable || selected ? 1 : 0.45
    default property alias content: end.data

    implicitWidth: 404
    implicitHeight: detail === "" ? Sizes.StandardRowHeight : 76

    Rectangle {
        anchors.fill: parent
        color: root.selected ? Theme.softActive : Theme.ink
        opacity: root.selected ? 0.4 : root.pressed ? 0.08 : 0
    }
    Hairline {
        anchors.bottom: parent.bottom
        visible: root.separated
    }
    Icon {
        id: glyph
        anchors.verticalCenter: parent.verticalCenter
        x: 18
        visible: root.icon !== ""
        icon: root.icon
        opacity: root.textOpacity
    }
    Column {
        anchors.verticalCenter: parent.verticalCenter
        x: root.icon === "" ? 18 : 64
        width: end.x - x - 8
        PlainText {
            width: parent.width
            text: root.text
            opacity: root.textOpacity
            fontSizeMode: Text.HorizontalFit
            minimumPixelSize: FontSizes.Medium
        }
        // Never faded: it may say why the row can't be tapped.
        PlainText {
            width: parent.width
            visible: root.detail !== ""
            text: root.detail
            color: Theme.soft
            font.pixelSize: Theme.smallText
        }
    }
    Row {
        id: end
        anchors.right: parent.right
        anchors.rightMargin: 18
        anchors.verticalCenter: parent.verticalCenter
        spacing: 8
    }
}
