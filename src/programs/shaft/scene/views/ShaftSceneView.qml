import QtQuick
import Orvo.Framework
import Orvo.Scene
import Orvo.ShaftScene

// The machines as the program's state shows them. The camera keeps them clear of open sidebars.
SceneView {
    id: root

    required property ShaftSceneFSM controller
    // "V" or "H" on the result and adjust pages; empty elsewhere.
    property string plane

    // How much of the view an open sidebar covers.
    function covered(sidebar: SidebarVM, isLeft: bool): real {
        if (!sidebar.IsOpen)
            return 0;
        let left = 0;
        for (let item = root; item; item = item.parent)
            left += item.x;
        return Math.max(0, sidebar.MinWidth - (isLeft ? left : Sizes.ScreenWidth - left - width));
    }

    scene: !controller ? null : plane === "V" ? controller.Vertical : plane === "H" ? controller.Horizontal : controller.Main
    leftInset: covered(Gui.LeftSideVM, true)
    rightInset: covered(Gui.RightSideVM, false)
}
