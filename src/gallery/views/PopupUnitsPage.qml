import QtQuick
import Orvo.Framework
import Orvo.Gallery

LayoutRoot {
    Component.onCompleted: LiveSamples.ChooseUnits()
    Component.onDestruction: Samples.Clear()
}
