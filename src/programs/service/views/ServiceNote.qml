import QtQuick
import Orvo.Framework

// What an empty card says, in its middle.
PlainText {
    anchors.centerIn: parent
    width: Math.min(640, parent.width - 48)
    horizontalAlignment: Text.AlignHCenter
    wrapMode: Text.Wrap
    color: Theme.soft
}
