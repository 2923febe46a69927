import QtQuick
import Orvo.Framework
import Orvo.Dialogs

// Lights up for a moment when the message is a new one.
Item {
    id: root

    required property MessageAreaVM vm
    readonly property string message: vm.Message

    implicitWidth: Math.min(label.implicitWidth + 56, Sizes.ScreenWidth - 240)
    implicitHeight: label.height + 28
    opacity: vm.ShowMessageArea ? 1 : 0
    visible: opacity > 0

    onMessageChanged: highlight.restart()

    Behavior on opacity {
        NumberAnimation {
            duration: Theme.slide
        }
    }
    Rectangle {
        anchors.fill: parent
        radius: Math.min(height / 2, 28)
        color: Theme.dark
        opacity: root.vm.Opacity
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
        minimumPixelSize: Theme.smallText
        font.pixelSize: FontSizes.Header3
        font.weight: Font.Medium
        font.capitalization: root.vm.UseUpperCase ? Font.AllUppercase : Font.MixedCase
    }
}
