import QtQuick
import Orvo.Framework
import Orvo.Gallery

LayoutRoot {
    Component.onCompleted: Samples.ShowFields()
    Component.onDestruction: Samples.Clear()
}
