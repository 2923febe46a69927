import QtQuick
import QtQuick.Layouts
import Orvo.Framework

// A name and its value; hidden without a value.
RowLayout {
    id: root

    property string name
    property string value

    Layout.fillWidth: true
    visible: value !== ""
    spacing: Theme.gap

    PlainText {
        Layout.alignment: Qt.AlignTop
        text: root.name
        color: Theme.soft
    }
    PlainText {
        Layout.fillWidth: true
        horizontalAlignment: Text.AlignRight
        text: root.value
        wrapMode: Text.Wrap
    }
}
