import QtQuick
import Orvo.Framework
import Orvo.Controls

Column {
    required property NoDeviceSelectedVM vm

    topPadding: Math.max(0, (height - childrenRect.height) / 2)
    spacing: Theme.gap
    Icon {
        width: parent.width
        icon: "Icon.Bluetooth"
        color: Theme.soft
        size: IconSizes.Huge
    }
    PlainText {
        width: parent.width
        horizontalAlignment: Text.AlignHCenter
        text: qsTrId("LiveDevice_NoDevice")
        wrapMode: Text.Wrap
        color: Theme.soft
    }
}
