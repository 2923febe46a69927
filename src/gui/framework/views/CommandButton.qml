import QtQuick
import Orvo.Framework

// A button with an icon, a text or both. One button of a page or dialog, the next thing to do, is the primary one. The
// main button of the display unit presses it, and so does Return.
Tappable {
    id: root

    property string icon
    property bool primary: false
    // The button is the selected one of several, or it is switched on.
    property bool selected: false
    property color fill: primary ? Theme.active : selected ? Theme.softActive : Theme.sand
    property color ink: Theme.ink
    property real textSize: primary ? Theme.titleText : Theme.bodyText
    // The size at which the whole text would fit.
    readonly property real fittingTextSize: Theme.bodyText * Math.min(1, label.room / Math.max(1, wholeText.advanceWidth))

    ButtonProperties.isDefault: primary
    ButtonProperties.bindToKey: primary ? "Return" : ""
    implicitWidth: Math.max(Theme.touch, content.implicitWidth + 48)
    implicitHeight: primary ? 84 : 64

    TextMetrics {
        id: wholeText
        text: root.text
        font.family: Theme.textFont
        font.pixelSize: Theme.bodyText
        font.weight: Font.Medium
    }
    Rectangle {
        anchors.fill: parent
        radius: Theme.buttonRadius
        // In faded yellow, the next thing to do would look like the selected one.
        color: root.pressed ? Theme.pressed(root.fill) : !root.usable && Qt.colorEqual(root.fill, Theme.active) ? Theme.sand : root.fill
        opacity: root.usable ? 1 : 0.45
    }
    Row {
        id: content
        anchors.centerIn: parent
        spacing: 14
        opacity: root.usable ? 1 : 0.45

        Icon {
            anchors.verticalCenter: parent.verticalCenter
            visible: root.icon !== ""
            icon: root.icon
            color: root.ink
            size: root.primary ? 32 : IconSizes.Small
        }
        PlainText {
            id: label
            readonly property real room: root.width - 24 - (root.icon === "" ? 0 : 42)
            anchors.verticalCenter: parent.verticalCenter
            visible: root.text !== ""
            width: Math.min(implicitWidth, room)
            text: root.text
            color: inTwoLines.visible ? "transparent" : root.ink
            font.pixelSize: root.textSize
            font.weight: Font.Medium
            fontSizeMode: Text.FixedSize  // two lines are easier to read than small text

            PlainText {
                id: inTwoLines
                anchors.verticalCenter: parent.verticalCenter
                width: parent.width
                visible: label.truncated && root.height >= Theme.touch
                text: root.text
                color: root.ink
                font: label.font
                wrapMode: Text.Wrap
                maximumLineCount: 2
                horizontalAlignment: root.icon === "" ? Text.AlignHCenter : Text.AlignLeft
            }
        }
    }
}
