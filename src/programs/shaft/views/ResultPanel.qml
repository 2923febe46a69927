pragma ComponentBehavior: Bound
import QtQuick
import QtQuick.Layouts
import Orvo.Framework
import Orvo.Controls
import Orvo.ShaftScene
import Orvo.Shaft

// The body of the result page and the adjust page: a card for each direction in view, with the coupling results on top,
// the machines or the graph in the middle, and the feet below.
Item {
    id: root

    required property ResultAdjustVMBase vm
    property bool showsLive: false
    property bool fadesUnlessLive: false
    property bool vLive: false
    property bool hLive: false
    // The page's next step is to move a machine.
    property bool asksToMove: false
    // The index of the machine of a train that is being moved, or -1.
    property int movedMachine: -1
    // The width that a clock needs beside the machines; 0 without one.
    property real clockWidth: 0
    readonly property bool isSplit: vm.CurrentViewMode === Enum.ViewMode.VH
    readonly property real padding: 14
    // Between the contents of two cards.
    readonly property real gutter: Theme.gap + 2 * padding

    component Pane: Item {
        id: pane

        property bool isHorizontalView
        readonly property real feetHeight: feet.height
        // Between two cards, the clock covers half of its width in each.
        readonly property real clockInset: root.clockWidth === 0 ? 0 : root.isSplit ? (root.clockWidth - root.gutter) / 2 : root.clockWidth
        readonly property bool isLive: isHorizontalView ? root.hLive : root.vLive

        Layout.fillWidth: true
        Layout.fillHeight: true
        visible: root.vm.CurrentViewMode !== (isHorizontalView ? Enum.ViewMode.V : Enum.ViewMode.H)

        ShaftSceneView {
            id: picture
            anchors { fill: parent; leftMargin: 1 - root.padding; rightMargin: 1 - root.padding }
            // Without foot boxes it reaches the card's edge. Before the page is laid out it needs no 3D view.
            anchors.bottomMargin: feet.height > 0 || pane.height <= 0 ? feet.height : 1 - root.padding
            visible: root.vm.ShowsMachines
            controller: root.vm.Scene
            plane: pane.isHorizontalView ? "H" : "V"
            leftInset: Theme.step + (root.isSplit && pane.isHorizontalView ? pane.clockInset : 0)
            rightInset: Theme.step + (root.isSplit && pane.isHorizontalView ? 0 : pane.clockInset)
            bottomInset: feet.height > 0 ? Theme.gap : 0
            GM.path: pane.isHorizontalView ? "picture_h" : "picture_v"
        }
        FootFieldPanel {
            id: feet
            anchors { left: parent.left; right: parent.right; bottom: parent.bottom }
            footValues: pane.isHorizontalView ? root.vm.FootFields.HorizontalFields : root.vm.FootFields.VerticalFields
            view: picture
            movedMachine: root.vm.LockFeetEnabled ? -1 : root.movedMachine
            opacity: root.fadesUnlessLive && !pane.isLive && !root.vm.LockFeetEnabled ? 0.7 : 1
            hint: root.movedMachine >= 0 && !pane.isHorizontalView ? qsTrId("AdjustPage_FeetOfTrain")
                : !pane.isHorizontalView ? qsTrId("ResultPage_HeightFirst")
                : Converters.StringFormat(first && first.IsMirrored ? qsTrId("ResultPage_StandRight") : qsTrId("ResultPage_StandLeft"),
                                          root.vm.IsTrainMode ? "A" : "S")
            // While a direction is live, the page's message says what to do.
            showsHint: pane.isHorizontalView || root.movedMachine >= 0
                    || (moves && root.asksToMove && !root.vLive && !root.hLive)
        }
        FlangeMove {
            anchors { left: parent.left; right: parent.right; top: parent.top; topMargin: Theme.step }
            visible: root.vm.IsVertical && root.vm.ShowsMachines && !isNaN(offset)
            opacity: feet.opacity
            isHorizontalView: pane.isHorizontalView
            needsShims: root.vm.NeedsShims
            coupling: root.vm.ResultBar.Items.Count === 2 ? root.vm.ResultBar.Items.At(isHorizontalView ? 1 : 0) as CouplingViewModel : null
        }
        // The bar shows both directions, so the picture must say which one it is.
        DirectionHeader {
            visible: !root.isSplit && (root.showsLive || !root.vm.IsZoomedIn) && root.vm.ShowsMachines
            isHorizontalView: pane.isHorizontalView
        }
    }

    Row {
        spacing: Theme.gap
        Repeater {
            model: root.isSplit ? 2 : 1
            Card { width: root.isSplit ? (root.width - Theme.gap) / 2 : root.width; height: root.height }
        }
    }
    CouplingBar {
        id: bar
        anchors { left: parent.left; right: parent.right; top: parent.top; margins: root.padding }
        spacing: root.gutter
        vm: root.vm.ResultBar
        showsLive: root.showsLive
        fadesUnlessLive: root.fadesUnlessLive
        vLive: root.vLive
        hLive: root.hLive
    }
    RowLayout {
        id: panes
        anchors { left: parent.left; right: parent.right; top: bar.bottom; bottom: parent.bottom; margins: root.padding; topMargin: Theme.step }
        spacing: root.gutter

        Pane { id: vertical }
        Pane { id: horizontal; isHorizontalView: true }
    }
    VmLoader {
        anchors.fill: panes
        anchors.bottomMargin: Math.max(vertical.feetHeight, horizontal.feetHeight) + Theme.step
        vm: root.vm.ShowsGraph ? root.vm.Graph : null
    }
}
