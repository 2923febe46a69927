import QtQuick
import Orvo.Framework
import Orvo.Gallery

LayoutRoot {
    Component.onCompleted: Samples.ShowSettings()
    Component.onDestruction: Samples.Clear()
}
