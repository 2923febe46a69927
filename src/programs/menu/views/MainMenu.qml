import QtQuick
import Orvo.Framework
import Orvo.Menu

// Programs as large tiles, tools as small ones, four in a row; an open group has the screen to itself.
Item {
    id: root
    required property MainMenuViewModel vm
    GM.path: "mainmenu"

    TopBar {
        width: parent.width
        text: root.vm.OpenGroup ? qsTrId(root.vm.OpenGroup.TranslationKey) : qsTrId("MainMenu_Question")
        backCommand: root.vm.OpenGroup ? root.vm.CloseGroupCommand : null
    }
    TileGrid {
        vm: root.vm
        items: root.vm.OpenGroup ? root.vm.GroupItems : root.vm.Items
    }
}
