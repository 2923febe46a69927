import QtQuick
import Orvo.Scene
import Orvo.ShaftScene

// The machines as the program's state shows them.
PageSceneView {
    required property ShaftSceneFSM controller
    // "V" or "H" on the result and adjust pages; empty elsewhere.
    property string plane

    scene: !controller ? null : plane === "V" ? controller.Vertical : plane === "H" ? controller.Horizontal : controller.Main
}
