import QtQuick
import Orvo.Framework

// The name of a value, which may begin with an icon: "<icon>Icon.Angle.WithMargin</icon>X".
Row {
    id: root

    property string text
    readonly property var parts: text.match(/^(?:<icon>(.*)<\/icon>)?(.*)$/)

    spacing: 6
    Icon {
        anchors.verticalCenter: parent.verticalCenter
        visible: icon !== ""
        icon: root.parts[1] ?? ""
        color: Theme.soft
        size: 22
    }
    PlainText {
        text: root.parts[2]
        color: Theme.soft
        font.pixelSize: Theme.labelText
    }
}
