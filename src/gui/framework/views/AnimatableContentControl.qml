import QtQuick
import Orvo.Framework

// Animates from one view model's view to the next. A change during an animation waits for its end; the latest one wins.
// When the view model is set to null, its view disappears at once, since the view model may be destroyed next.
Item {
    id: root

    property QtObject vm: null
    property int animationType: StackViewController.Crossfade
    property int duration: Theme.quick

    readonly property bool fades: animationType !== StackViewController.SlideLeft && animationType !== StackViewController.SlideRight
    // From where the new view comes: 1 from the right, -1 from the left.
    readonly property int side: {
        switch (animationType) {
        case StackViewController.SlideLeft:
        case StackViewController.SlideLeftAndCrossfade:
            return 1;
        case StackViewController.SlideRight:
        case StackViewController.SlideRightAndCrossfade:
            return -1;
        default:
            return 0;
        }
    }
    property VmLoader shown: first
    property VmLoader last: second

    function change() {
        const next = last;
        last = shown;
        shown = next;
        next.z = 1;
        last.z = 0;
        next.vm = vm;
        move.restart();
    }

    implicitWidth: shown.implicitWidth
    implicitHeight: shown.implicitHeight
    clip: move.running && side !== 0
    onVmChanged: {
        if (vm === null) {
            move.stop();
            first.vm = null;
            second.vm = null;
        } else if (!move.running) {
            change();
        }
    }

    VmLoader {
        id: first
        width: root.width
        height: root.height
    }
    VmLoader {
        id: second
        width: root.width
        height: root.height
    }
    ParallelAnimation {
        id: move
        onFinished: {
            root.last.vm = null;
            if (root.shown.vm !== root.vm)
                root.change();
        }
        NumberAnimation {
            target: root.shown
            property: "opacity"
            from: root.fades ? 0 : 1
            to: 1
            duration: root.duration
        }
        NumberAnimation {
            target: root.last
            property: "opacity"
            from: 1
            to: root.fades ? 0 : 1
            duration: root.duration
        }
        NumberAnimation {
            target: root.shown
            property: "x"
            from: root.side * root.width
            to: 0
            duration: root.duration
            easing.type: Easing.OutCubic
        }
        NumberAnimation {
            target: root.last
            property: "x"
            from: 0
            to: -root.side * root.width
            duration: root.duration
            easing.type: Easing.OutCubic
        }
    }
}
