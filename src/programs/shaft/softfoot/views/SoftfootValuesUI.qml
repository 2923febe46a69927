pragma ComponentBehavior: Bound
import QtQuick
import Orvo.Framework
import Orvo.Scene
import Orvo.Softfoot

// The machines from above, with a value box beside each foot.
PageSceneView {
    id: root

    required property SoftfootPageVM vm
    // Selects a foot; null where the boxes only show values.
    property Command footCommand: null
    property size boxSize: Qt.size(128, 76)
    // What the page's own items cover at the bottom.
    property real covered: 0

    // The boxes of long machines get narrower, so that they never overlap.
    readonly property real boxWidth: Math.min(boxSize.width, between(3, 4), between(7, 8), between(4, 7))

    function between(first: int, second: int): real {
        if (!has("Foot" + first) || !has("Foot" + second))
            return Infinity;
        return Math.max(Theme.touch, Math.abs(point("Foot" + first).x - point("Foot" + second).x) - Theme.touchGap);
    }

    scene: vm.Scene
    clip: true
    fillsCard: true
    leftInset: boxSize.width / 4
    rightInset: boxSize.width / 4
    topInset: boxSize.height / 2
    bottomInset: boxSize.height / 2 + covered

    Repeater {
        model: root.vm.ValueVMs

        SceneAnchor {
            id: anchor

            required property SoftfootValueBoxVM modelData

            view: root
            key: "Foot" + modelData.Index

            SoftfootValueBox {
                anchors.centerIn: parent
                width: root.boxWidth
                height: root.boxSize.height
                // The camera leaves the other machine out while a foot is measured.
                visible: anchor.x > width / 2 && anchor.x < root.width - width / 2 && anchor.y > height / 2
                vm: anchor.modelData
                command: root.footCommand
            }
        }
    }
}
