import QtQuick
import Orvo.Framework
import Orvo.Gallery

LayoutRoot {
    Component.onCompleted: LiveSamples.SetAngles()
    Component.onDestruction: Samples.Clear()
}
