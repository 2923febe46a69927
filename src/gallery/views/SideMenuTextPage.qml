import QtQuick
import Orvo.Framework
import Orvo.Gallery

LayoutRoot {
    Component.onCompleted: Samples.ShowMachineMenu(2)
    Component.onDestruction: Samples.Clear()
}
