pragma ComponentBehavior: Bound
import QtQuick
import Orvo.Framework

// An instruction with icons among its words, broken into lines: "Press <icon=Icon.Ok> to go on".
Flow {
    id: root

    property string text
    property color color: Theme.ink
    property real size: Theme.bodyText
    property int capitalization: Font.MixedCase

    spacing: size * 0.25

    Repeater {
        model: TextFlowParts.Split(root.text)
        Item {
            id: part
            required property var modelData
            implicitWidth: modelData.icon ? icon.implicitWidth : word.implicitWidth
            implicitHeight: word.implicitHeight
            PlainText {
                id: word
                text: part.modelData.text ?? ""
                color: root.color
                font.pixelSize: root.size
                font.capitalization: root.capitalization
            }
            Icon {
                id: icon
                anchors.verticalCenter: parent.verticalCenter
                icon: part.modelData.icon ?? ""
                color: root.color
                size: root.size * 1.2
            }
        }
    }
}
