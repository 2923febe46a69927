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
    // Shown beside the boxes, or below them when they are too wide.
    property string hint
    // Its space stays free when it is hidden, so that the page does not jump.
    property bool showsHint: true
    // Unless this is -1, the boxes of the other machines fade.
    property int movedMachine: -1
    readonly property var shown: Array.from({ length: footValues.Count }, (_, i) => footValues.At(i)).filter(isShown)
    readonly property FootFieldVM first: shown[0] ?? null
    // Some foot has a move to make.
    readonly property bool moves: shown.some(box => !box.IsLocked && Number(Units.Current.Length(box.RealValue, Enum.Classification.Small)) !== 0)
    readonly property int rows: Math.ceil(shown.length / Math.max(1, Math.floor(width / 136)))
    readonly property int columns: Math.max(1, Math.ceil(shown.length / Math.max(1, rows)))
    // The boxes of a single machine move to its side of the picture.
    readonly property bool isOneMachine: first !== null && shown.every(box => box.MachineIndex === 1)
    readonly property real middle: !isOneMachine ? 0.5 : first.IsMirrored ? 0.3 : 0.7

    function isShown(box: FootFieldVM): bool {
        return box !== null && box.IsVisible && (box.HasResult || box.InLockFeet);
    }

    implicitHeight: shown.length === 0 ? 0 : grid.height + (hint === "" || note.isBeside ? 0 : Theme.step + note.height)

    PlainText {
        id: note
        readonly property real besideX: root.middle < 0.5 ? grid.x + grid.width + Theme.gap : 0
        readonly property real besideWidth: root.middle < 0.5 ? root.width - besideX : grid.x - Theme.gap
        readonly property bool isBeside: besideWidth > 140
        x: isBeside ? besideX : 0
        y: isBeside ? (grid.height - height) / 2 : grid.height + Theme.step
        width: isBeside ? Math.min(260, besideWidth) : root.width
        horizontalAlignment: isBeside ? Text.AlignLeft : Text.AlignHCenter
        visible: root.first !== null && root.showsHint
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
                opacity: root.movedMachine < 0 || root.movedMachine === modelData.MachineIndex ? 1 : 0.7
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
