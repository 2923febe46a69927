import QtQuick
import Orvo.Framework
import Orvo.Gallery

LayoutRoot {
    Component.onCompleted: Samples.AskForNumber()
    Component.onDestruction: Samples.Clear()
}
