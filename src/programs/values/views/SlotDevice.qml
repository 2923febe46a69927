import QtQuick
import QtQuick.Layouts
import Orvo.Framework
import Orvo.Controls

// The letter of a slot, with the name and the serial number of the device that recorded it.
RowLayout {
    id: root

    // May be null.
    required property DeviceInfoVM device

    spacing: Theme.touchGap

    LetterBadge { text: root.device ? root.device.SlotName : "" }
    Column {
        Layout.fillWidth: true
        PlainText {
            width: parent.width
            text: root.device && root.device.DeviceModel || qsTrId("Values_Result_NoDevice")
        }
        PlainText {
            width: parent.width
            visible: text !== ""
            text: root.device ? root.device.SerialNumber : ""
            color: Theme.soft
            font.pixelSize: Theme.smallText
        }
    }
}
