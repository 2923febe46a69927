import QtQuick
import Orvo.Framework
import Orvo.Gallery

LayoutRoot {
    Component.onCompleted: LiveSamples.SetLaser()
    Component.onDestruction: Samples.Clear()
}
