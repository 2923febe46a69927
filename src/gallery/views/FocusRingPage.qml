import QtQuick
import Orvo.Framework

LayoutRoot {
    Component.onCompleted: Gui.FocusRingIsShowing = true
    Component.onDestruction: Gui.FocusRingIsShowing = false
}
