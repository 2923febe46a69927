import QtQuick
import Orvo.Framework
import Orvo.Dialogs

// Lights up for a moment when it appears or changes. It goes at once: an old message must not lie over the next page.
Item {
    id: root

    required property MessageAreaVM vm
    readonly property string message: vm.Message
    // An angle in it may change with each reading.
    readonly property string sentence: message.replace(/\s*\S+°/g, "°")
    readonly property real messageOpacity: vm.Opacity

    implicitWidth: Math.min(label.implicitWidth + 56, Sizes.ScreenWidth - 240)
    implicitHeight: label.height + 28
    visible: vm.ShowMessageArea

    onSentenceChanged: highlight.restart()
    onMessageOpacityChanged: highlight.restart()
    onVisibleChanged: if (visible)
        highlight.restart()

    Rectangle {
        anchors.fill: parent
        radius: Math.min(height / 2, 28)
        color: Theme.dark
        // White can't be read on a strip that lets most of a light page through.
        opacity: Math.max(0.8, root.messageOpacity)
    }
    Rectangle {
        id: light
        anchors.fill: parent
        radius: Math.min(height / 2, 28)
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
    PlainText {
        id: label
        anchors.centerIn: parent
        width: parent.width - 56
        text: root.message
        color: Theme.card
        horizontalAlignment: Text.AlignHCenter
        wrapMode: root.vm.IsMultiline ? Text.Wrap : Text.NoWrap
        fontSizeMode: root.vm.IsMultiline ? Text.FixedSize : Text.HorizontalFit
        minimumPixelSize: Theme.smallestText
        font.pixelSize: FontSizes.Header3
        font.weight: Font.Medium
    }
}
