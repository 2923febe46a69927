import QtQuick
import Orvo.Framework
import Orvo.Gallery

LayoutRoot {
    Component.onCompleted: Samples.ShowPowerMenu()
    Component.onDestruction: Samples.Clear()
}
