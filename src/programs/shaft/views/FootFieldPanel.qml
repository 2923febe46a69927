pragma ComponentBehavior: Bound
import QtQuick
import Orvo.Framework
import Orvo.Scene
import Orvo.Shaft

// The foot boxes of one direction in the order of the picture, each with a line to its foot. Too many take more rows.
Item {
    id: root

    required property ObjectListModel footValues
    // Null on a page without a picture of the machines.
    property SceneView view: null
    // Shown beside the boxes where there is room.
    property string hint
    // Unless this is -1, the boxes of the other machines fade.
    property int movedMachine: -1
    readonly property var shown: Array.from({ length: footValues.Count }, (_, i) => footValues.At(i)).filter(isShown)
    readonly property FootFieldVM first: shown[0] ?? null
    readonly property int rows: Math.ceil(shown.length / Math.max(1, Math.floor(width / 136)))
    readonly property int columns: Math.max(1, Math.ceil(shown.length / Math.max(1, rows)))
    // The boxes of a single machine move to its side of the picture.
    readonly property bool isOneMachine: first !== null && shown.every(box => box.MachineIndex === 1)
    readonly property real middle: !isOneMachine ? 0.5 : first.IsMirrored ? 0.3 : 0.7

    function isShown(box: FootFieldVM): bool {
        return box !== null && box.IsVisible && (box.HasResult || box.InLockFeet);
    }

    implicitHeight: shown.length > 0 ? grid.height : 0

    PlainText {
        x: root.middle < 0.5 ? grid.x + grid.width + Theme.gap : 0
        width: Math.min(260, (root.middle < 0.5 ? root.width - x : grid.x - Theme.gap))
        anchors.verticalCenter: parent.verticalCenter
        visible: root.first !== null && width > 140
        text: root.hint
        color: Theme.soft
        wrapMode: Text.Wrap
        font.pixelSize: Theme.labelText
    }
    Grid {
        id: grid
        x: Math.max(0, Math.min(root.width * root.middle - width / 2, root.width - width))
        columns: root.columns
        spacing: Theme.touchGap

        Repeater {
            model: root.footValues

            FootField {
                id: box
                required property FootFieldVM modelData

                vm: modelData
                visible: root.isShown(modelData)
                opacity: root.movedMachine < 0 || root.movedMachine === modelData.MachineIndex ? 1 : 0.5
                width: Math.min(200, (root.width + grid.spacing) / root.columns - grid.spacing)
                height: (root.rows > 1 ? 84 : 104) + (modelData.ShowSubValue ? 24 : 0)

                Repeater {
                    model: root.view !== null && root.view.visible && root.rows === 1 ? 1 : 0
                    SceneLeader {
                        view: root.view
                        key: box.modelData.SceneKey
                        target: box
                        // A longer line runs higher, so that neighbours do not merge.
                        knee: 8 + Math.min(20, Math.round(Math.abs(endX - from.x) / 10))
                    }
                }
            }
        }
    }
}
