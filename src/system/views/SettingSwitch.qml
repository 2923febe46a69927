import QtQuick
import QtQuick.Layouts
import Orvo.Framework

// A text and its switch; a tap anywhere on the row flips it. The owner sets `checked` after a tap.
Tappable {
    id: root

    property bool checked

    signal toggled(bool checked)

    Layout.fillWidth: true
    implicitHeight: Math.max(Theme.touch, label.implicitHeight)
    onClicked: toggled(!checked)

    PlainText {
        id: label
        anchors.left: parent.left
        anchors.right: toggle.left
        anchors.rightMargin: Theme.touchGap
        anchors.verticalCenter: parent.verticalCenter
        text: root.text
        wrapMode: Text.Wrap
    }
    ToggleSwitch {
        id: toggle
        anchors.right: parent.right
        anchors.verticalCenter: parent.verticalCenter
        checked: root.checked
        onToggled: checked => root.toggled(checked)
    }
}
