import QtQuick
import Orvo.Framework
import Orvo.Dialogs

// A label, not a button: it has square corners and a sign. It lights up for a moment when it appears or changes, and goes
// at once: an old message must not lie over the next page.
Item {
    id: root

    required property MessageAreaVM vm
    readonly property string message: vm.Message
    // An angle in it may change with each reading.
    readonly property string sentence: message.replace(/\s*\S+°/g, "°")
    readonly property real messageOpacity: vm.Opacity
    // The strip becomes no wider than this.
    property real room: Sizes.ScreenWidth - 240
    property bool highlightNewMessages: true

    function lightUp() {
        if (highlightNewMessages)
            highlight.restart();
    }

    implicitWidth: label.width + label.x + 16
    implicitHeight: label.height + 20
    visible: vm.ShowMessageArea

    onSentenceChanged: lightUp()
    onMessageOpacityChanged: lightUp()
    onVisibleChanged: if (visible)
        lightUp()

    Rectangle {
        anchors.fill: parent
        color: Theme.dark
        // White can't be read on a strip that lets most of a light page through.
        opacity: Math.max(0.8, root.messageOpacity)
    }
    Rectangle {
        id: light
        anchors.fill: parent
        color: Theme.active
        opacity: 0
        NumberAnimation {
            id: highlight
            target: light
            property: "opacity"
            from: 0.7
            to: 0
            duration: 700
        }
    }
    Icon {
        x: 10
        anchors.verticalCenter: parent.verticalCenter
        icon: "Icon.Info"
        color: Theme.active
        size: 32
    }
    PlainText {
        id: label
        readonly property real room: root.room - x - 16
        x: 50
        anchors.verticalCenter: parent.verticalCenter
        // Two lines are about equally long, so that no short word stands alone in the second.
        width: Math.min(room, root.vm.IsMultiline && implicitWidth > room ? implicitWidth / 2 + 80 : implicitWidth)
        text: root.message
        color: Theme.card
        wrapMode: root.vm.IsMultiline ? Text.Wrap : Text.NoWrap
        fontSizeMode: root.vm.IsMultiline ? Text.FixedSize : Text.HorizontalFit
        minimumPixelSize: Theme.smallestText
        font.pixelSize: FontSizes.Header3
        font.weight: Font.Medium
    }
}
