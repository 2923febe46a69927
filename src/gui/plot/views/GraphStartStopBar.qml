pragma ComponentBehavior: Bound
import QtQuick
import Orvo.Framework

// Two markers over a graph, which the user drags to choose an interval. The start never passes the end.
Item {
    id: root

    property bool barsEnabled: false
    // Fractions of the drag area's width. Negative: not placed yet; the marker waits at its edge.
    property real startMarkerPosition: 0
    property real endMarkerPosition: 0
    // The drag area, usually the graph's plot area.
    property real wrappingCanvasLeft: 0
    property real dragableAreaWidth: width - wrappingCanvasLeft
    property real wrappingCanvasTopBottomMargin: 0
    readonly property real dragableAreaHeight: height - 2 * wrappingCanvasTopBottomMargin

    readonly property real shownStart: startMarkerPosition < 0 || startMarkerPosition > 1 ? 0 : startMarkerPosition
    readonly property real shownEnd: endMarkerPosition < 0 || endMarkerPosition > 1 ? 1 : endMarkerPosition
    // The marker that was grabbed last is on top. Where both are at an edge, only one can still move far.
    property bool isStartLast: false
    readonly property bool isStartOnTop: shownStart > 0.9 || (isStartLast && shownEnd >= 0.1)

    // The user is dragging a marker, or has dropped it.
    signal moved
    signal dropped

    Component.onCompleted: {
        if (endMarkerPosition > 1)
            endMarkerPosition = 1;
        if (startMarkerPosition > 1)
            startMarkerPosition = 0;
    }

    component Marker: MouseArea {
        id: marker
        required property real fraction
        required property string icon
        property real grabOffset: 0

        signal grabbed
        signal movedTo(real target)

        x: root.wrappingCanvasLeft + fraction * root.dragableAreaWidth - width / 2
        y: root.wrappingCanvasTopBottomMargin
        width: 2 * handle.width
        height: root.dragableAreaHeight
        enabled: root.barsEnabled
        preventStealing: true
        onPressed: mouse => {
            grabOffset = mouse.x;
            grabbed();
        }
        onPositionChanged: mouse => {
            movedTo(fraction + (mouse.x - grabOffset) / root.dragableAreaWidth);
            root.moved();
        }
        onReleased: drop()
        onCanceled: drop() // by the system, for a palm or a gesture

        function drop() {
            movedTo(fraction);
            root.dropped();
        }

        Rectangle {
            anchors.horizontalCenter: parent.horizontalCenter
            width: 3
            height: parent.height
            color: Theme.selection
        }
        // At the time axis, where it covers neither a legend nor much of a curve. Inside the drag area, because there are
        // labels beside it.
        Rectangle {
            id: handle
            x: Math.max(root.wrappingCanvasLeft, Math.min(marker.x + width / 2, root.wrappingCanvasLeft + root.dragableAreaWidth - width)) - marker.x
            anchors.bottom: parent.bottom
            visible: root.barsEnabled
            width: 40
            height: Theme.touch
            radius: Theme.buttonRadius
            color: marker.pressed ? Theme.pressed(Theme.selection) : Theme.selection
            Icon {
                anchors.centerIn: parent
                icon: marker.icon
            }
        }
    }

    Marker {
        z: root.isStartOnTop ? 1 : 0
        fraction: root.shownStart
        icon: "Icon.Chevron.Right"
        onGrabbed: root.isStartLast = true
        onMovedTo: target => root.startMarkerPosition = Math.max(0, Math.min(target, root.shownEnd))
    }
    Marker {
        fraction: root.shownEnd
        icon: "Icon.Chevron.Left"
        onGrabbed: root.isStartLast = false
        onMovedTo: target => root.endMarkerPosition = Math.min(1, Math.max(target, root.shownStart))
    }
}
