import QtQuick
import Orvo.Framework
import Orvo.Gallery

LayoutRoot {
    Component.onCompleted: Samples.Ask()
    Component.onDestruction: Samples.Clear()
}
