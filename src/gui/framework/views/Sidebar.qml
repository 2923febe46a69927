import QtQuick
import Orvo.Framework

// Slides in from its edge and shows the content of its view model; the corners towards the page are round.
Item {
    id: root

    required property SidebarVM vm
    property bool isLeft: false
    readonly property real contentWidth: Math.max(vm.MinWidth, content.implicitWidth)

    width: Math.min(contentWidth, isLeft ? Sizes.LeftSidebarMaxWidth : Sizes.RightSidebarMaxWidth)
    height: parent ? parent.height : 0
    z: vm.IsOverPopups ? 1 : 0
    x: isLeft ? (vm.IsOpen ? 0 : -width) : Sizes.ScreenWidth - (vm.IsOpen ? width : 0)
    visible: isLeft ? x > -width : x < Sizes.ScreenWidth
    enabled: visible // a closed one lets go of the keyboard

    Behavior on x {
        NumberAnimation {
            duration: Theme.slide
            easing.type: Easing.OutCubic
        }
    }

    // Reaches beyond the screen, so that only the inner corners show.
    Rectangle {
        x: root.isLeft ? -radius : 0
        width: parent.width + radius
        height: parent.height
        radius: Sizes.ScreenHeight * 0.03
        color: root.isLeft ? Theme.soft : Theme.card
    }
    // Taps on the sidebar do not reach what is below.
    TouchStopper {}
    VmLoader {
        id: content
        anchors.fill: parent
        vm: root.vm.ContentModel
    }
    // Where the open sidebar is, also while it slides.
    SecondTapStopper {
        x: (root.isLeft ? 0 : Sizes.ScreenWidth - root.width) - root.x
        width: root.width
        height: root.height
        isOpen: root.vm.IsOpen
    }
}
