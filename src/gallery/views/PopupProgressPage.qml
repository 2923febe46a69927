import QtQuick
import Orvo.Framework
import Orvo.Gallery

LayoutRoot {
    Component.onCompleted: Samples.ShowProgress()
    Component.onDestruction: Samples.Clear()
}
