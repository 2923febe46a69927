pragma ComponentBehavior: Bound
import QtQuick
import Orvo.Framework
import Orvo.Dialogs
import Orvo.Scene

// Shows a scene with its lines, plates and fields. A drag that starts on it turns the camera, unless it starts on
// an item in front. Without OpenGL only the models are missing.
Item {
    id: root

    property alias scene: viewport.scene
    // InputFieldVMs. Each is shown at the dimension that has its key.
    property ObjectListModel fields: null
    // What the page's own items cover; the camera and the fields use the rest.
    property alias leftInset: viewport.leftInset
    property alias topInset: viewport.topInset
    property alias rightInset: viewport.rightInset
    property alias bottomInset: viewport.bottomInset
    property alias fieldSize: viewport.fieldSize
    property alias headerSize: viewport.headerSize
    // Points by name, and the rectangles of fields and headers by key.
    readonly property var places: viewport.places
    readonly property var rects: viewport.rects

    function has(key: string): bool {
        return places[key] !== undefined;
    }
    function point(key: string): point {
        return places[key] ?? Qt.point(0, 0);
    }

    // A Loader cannot make bound components in Qt 6.4.
    Repeater {
        model: root.width > 0 && root.height > 0 && GraphicsInfo.api !== GraphicsInfo.Software && GraphicsInfo.api !== GraphicsInfo.Unknown ? 1 : 0

        ModelView {
            width: root.width
            height: root.height
            source: viewport.scene
            eye: viewport.camera
            Component.onDestruction: viewport.waitForRenderer()
        }
    }
    SceneViewport {
        id: viewport
        anchors.fill: parent
    }
    PinchArea {
        anchors.fill: parent
        onPinchUpdated: pinch => viewport.zoom(pinch.scale / pinch.previousScale)

        MouseArea {
            property point last

            anchors.fill: parent
            onPressed: mouse => last = Qt.point(mouse.x, mouse.y)
            onPositionChanged: mouse => {
                viewport.orbit(mouse.x - last.x, mouse.y - last.y);
                last = Qt.point(mouse.x, mouse.y);
            }
            onWheel: wheel => viewport.zoom(Math.pow(1.1, wheel.angleDelta.y / 120))
        }
    }
    Repeater {
        model: root.fields

        SceneField {
            id: field

            required property InputFieldVM modelData

            view: root
            key: modelData.Key

            InputField {
                anchors.fill: parent
                vm: field.modelData
            }
        }
    }
}
