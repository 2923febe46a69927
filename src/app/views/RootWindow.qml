import QtQuick
import QtQuick.Window
import Orvo.Framework

Window {
    width: Math.min(1280, Screen.desktopAvailableWidth)
    height: Math.min(800, Screen.desktopAvailableHeight)
    minimumWidth: 640
    minimumHeight: 400
    visible: true
    title: "Orvo"
    color: Theme.page

    LayoutRoot {
        anchors.fill: parent
    }
}
