import QtQuick
import Orvo.Framework
import Orvo.Scene

// A view whose camera keeps the scene clear of open sidebars.
SceneView {
    id: root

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
}
