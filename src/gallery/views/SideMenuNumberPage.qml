import QtQuick
import Orvo.Framework
import Orvo.Gallery

LayoutRoot {
    Component.onCompleted: Samples.ShowRecordingMenu(0)
    Component.onDestruction: Samples.Clear()
}
