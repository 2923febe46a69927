import QtQuick
import Orvo.Framework
import Orvo.Gallery

LayoutRoot {
    Component.onCompleted: Samples.Choose()
    Component.onDestruction: Samples.Clear()
}
