import QtQuick

// Takes the place and size of a field or header of the scene, and is hidden while the scene has none of this key. Its
// parent is the view, or an item with the same origin.
Item {
    // A SceneView. That type cannot be named here, since it contains this one.
    required property var view
    required property string key
    readonly property var rect: view.rects[key]

    visible: rect !== undefined
    x: rect ? Math.round(rect.x) : 0
    y: rect ? Math.round(rect.y) : 0
    width: rect ? rect.width : 0
    height: rect ? rect.height : 0

    // Keeps drags and the wheel from the camera when the field is disabled.
    MouseArea {
        anchors.fill: parent
        onWheel: wheel => wheel.accepted = true
    }
}
