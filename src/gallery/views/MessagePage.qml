import QtQuick
import Orvo.Framework
import Orvo.Gallery

LayoutRoot {
    Component.onCompleted: Samples.ShowMessage()
    Component.onDestruction: Samples.Clear()
}
