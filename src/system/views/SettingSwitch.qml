import QtQuick
import QtQuick.Layouts
import Orvo.Framework

// A text and its switch. The owner sets `checked` after a tap.
RowLayout {
    id: root

    property string text
    property bool checked

    signal toggled(bool checked)

    Layout.fillWidth: true

    PlainText {
        Layout.fillWidth: true
        text: root.text
        wrapMode: Text.Wrap
    }
    ToggleSwitch {
        text: root.text
        checked: root.checked
        onToggled: checked => root.toggled(checked)
    }
}
