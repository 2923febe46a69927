import QtQuick
import Orvo.Framework
import Orvo.Scene

// A view whose camera keeps the scene clear of open sidebars.
SceneView {
    id: root

    // It fills a Card up to the hairline. The card's edge is drawn again over the models, with its round corners.
    property bool fillsCard: false

    // How much of the view an open sidebar covers.
    function covered(sidebar: SidebarVM, isLeft: bool): real {
        if (!sidebar.IsOpen)
            return 0;
        let left = 0;
        for (let item = root; item; item = item.parent)
            left += item.x;
        return Math.max(0, sidebar.MinWidth - (isLeft ? left : Sizes.ScreenWidth - left - width));
    }

    leftInset: covered(Gui.LeftSideVM, true)
    rightInset: covered(Gui.RightSideVM, false)

    Rectangle {
        anchors { fill: parent; margins: -1 - border.width }
        visible: root.fillsCard
        radius: Theme.cardRadius + border.width
        color: "transparent"
        border { width: Theme.step; color: Theme.page }
    }
    Rectangle {
        anchors { fill: parent; margins: -1 }
        visible: root.fillsCard
        radius: Theme.cardRadius
        color: "transparent"
        border { width: Theme.hairline; color: Theme.sand }
    }
}
