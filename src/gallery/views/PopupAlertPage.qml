import QtQuick
import Orvo.Framework
import Orvo.Gallery

LayoutRoot {
    Component.onCompleted: Samples.Alert()
    Component.onDestruction: Samples.Clear()
}
