import QtQuick

// Keeps every finger and the mouse wheel from what is below. A MouseArea stops only the first finger.
MultiPointTouchArea {
    anchors.fill: parent

    WheelHandler {
        target: null
    }
}
