import QtQuick
import Orvo.Framework

LayoutRoot {
    Component.onCompleted: Gui.TitleAreaIsEnabled = false
    Component.onDestruction: Gui.TitleAreaIsEnabled = true
}
