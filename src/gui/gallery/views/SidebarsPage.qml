import QtQuick
import Orvo.Framework

LayoutRoot {
    function show(isOpen: bool) {
        Gui.TitleAreaIsVisible = !isOpen;
        Gui.SidebarOverlayIsVisible = isOpen;
        Gui.OpenCloseSidebar(isOpen, Gui.Left);
        Gui.OpenCloseSidebar(isOpen, Gui.Right);
    }
    Component.onCompleted: show(true)
    Component.onDestruction: show(false)
}
