import QtQuick
import Orvo.Scene

// An item without size that follows an object or a named point of the scene, and is hidden while there is none. Its
// parent is the view, or an item with the same origin.
Item {
    required property SceneView view
    required property string key

    visible: view.has(key)
    x: view.point(key).x
    y: view.point(key).y
}
