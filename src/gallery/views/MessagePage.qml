import QtQuick
import Orvo.Framework
import Orvo.Gallery

LayoutRoot {
    Component.onCompleted: Samples.Tell()
    Component.onDestruction: Samples.Clear()
}
