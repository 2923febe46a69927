pragma ComponentBehavior: Bound
import QtQuick
import Orvo.Framework
import Orvo.Controls

// The button in the title bar, and the menu that it opens. A tap beside the menu closes it, and so does hiding the title.
Item {
    id: root

    required property RootMenuVM vm
    readonly property bool isOffered: vm.HasSubItems && Gui.Title !== "" && Gui.TitleAreaIsVisible

    onIsOfferedChanged: if (!isOffered)
        vm.IsOpen = false

    TouchStopper {
        enabled: root.vm.IsOpen
        onPressed: root.vm.IsOpen = false
    }
    SecondTapStopper {
        anchors.fill: parent
        isOpen: root.vm.IsOpen
    }
    IconButton {
        x: 12
        y: 8
        visible: root.isOffered
        enabled: Gui.TitleAreaIsEnabled
        text: qsTrId("LayoutRoot_Menu")
        icon: root.vm.IsOpen ? "Icon.Close" : "Icon.Menu"
        color: Theme.card
        size: IconSizes.Medium
        onClicked: root.vm.IsOpen = !root.vm.IsOpen
        ButtonProperties.bindToKey: root.vm.IsOpen ? "Escape" : ""
    }
    Rectangle {
        id: panel
        x: 12
        y: 80
        width: 404
        height: Math.min(entries.height + 2 * Theme.step, root.height - y - 12)
        radius: Theme.cardRadius
        color: Theme.card
        border.width: 1
        border.color: Theme.soft
        opacity: root.vm.IsOpen ? 1 : 0
        visible: opacity > 0
        // While it fades away, a second tap hits no entry.
        enabled: root.vm.IsOpen
        Behavior on opacity {
            NumberAnimation {
                duration: Theme.quick
            }
        }

        Flickable {
            anchors.fill: parent
            anchors.margins: 1
            topMargin: Theme.step
            bottomMargin: Theme.step
            contentHeight: entries.height
            clip: true
            boundsBehavior: Flickable.StopAtBounds

            Column {
                id: entries
                width: parent.width
                Repeater {
                    model: root.vm.Items
                    VmLoader {
                        required property MenuItemVM modelData
                        width: entries.width
                        vm: modelData
                    }
                }
            }
        }
    }
}
