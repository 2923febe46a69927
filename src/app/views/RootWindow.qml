import QtQuick
import QtQuick.Window
import Orvo.Framework

Window {
    // On a display unit, where no window manager places it.
    property bool fillsScreen: false

    width: fillsScreen ? Screen.width : Math.min(1280, Screen.desktopAvailableWidth)
    height: fillsScreen ? Screen.height : Math.min(800, Screen.desktopAvailableHeight)
    minimumWidth: 640
    minimumHeight: 400
    visible: true
    title: "Orvo"
    color: Theme.page

    LayoutRoot {
        anchors.fill: parent
    }
}
