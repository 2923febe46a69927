import QtQuick
import Orvo.Framework

// Root of every view that is shown in a popup. It defines how the popup around it looks.
Item {
    property string header
    property bool showHeader: true
    property bool showCloseButton: true
    property color headerBackground: "transparent"
    property color strokeColor: Theme.soft
    // Takes the keyboard as soon as the popup appears.
    property Item firstField: null
    // ButtonInfo objects: a model or a list.
    property var buttons: []
    property string buttonLayout: "Vertical"
    // Darkens the page behind.
    property bool fadeBackground: true
    // Taps do not reach what is behind.
    property bool backgroundStopsTouches: true
    property real windowMargin: 0
    property real contentMargin: 2
    // Qt.AlignLeft, Qt.AlignTop and so on; 0 fills the screen up to the margin.
    property int horizontalWindowAlignment: Qt.AlignHCenter
    property int verticalWindowAlignment: Qt.AlignVCenter
}
