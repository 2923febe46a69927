import QtQuick
import Orvo.Framework
import Orvo.Dialogs

// The number that is being typed, with its unit, and the key for its sign where the field allows one.
Rectangle {
    id: root

    required property InputFieldBase target

    signal negated

    implicitHeight: 96
    radius: Theme.buttonRadius
    color: Theme.page
    border.width: 3
    border.color: Theme.active

    KeyboardKey {
        id: sign
        x: 12
        anchors.verticalCenter: parent.verticalCenter
        width: 72
        height: 72
        visible: root.target !== null && root.target.negatable
        text: "\u00b1"
        keys: "-"
        onClicked: root.negated()
    }
    NumberText {
        room: parent.width - 40 - (sign.visible ? sign.x + sign.width : 0)
        anchors.right: parent.right
        anchors.rightMargin: 20
        anchors.verticalCenter: parent.verticalCenter
        value: root.target ? root.target.stringValue : ""
        unit: root.target && root.target.showUnitString ? root.target.unitString : ""
        size: 52
        transformOrigin: Item.Right
    }
    PlainText {
        readonly property string used: root.target ? root.target.usedInstead : ""
        anchors { top: parent.bottom; topMargin: 2; right: parent.right; rightMargin: 20 }
        visible: used !== ""
        text: Converters.StringFormat(qsTrId("Keyboard_UsedInstead"), used)
        font.pixelSize: Theme.labelText
        font.weight: Font.Medium
    }
}
