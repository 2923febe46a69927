pragma ComponentBehavior: Bound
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
        backText: qsTrId("MainMenu")

        Repeater {
            model: root.vm.Modes
            PlainText {
                required property string modelData
                anchors.verticalCenter: parent ? parent.verticalCenter : undefined
                rightPadding: Theme.gap
                text: qsTrId(modelData)
                color: Theme.soft
                font.pixelSize: Theme.labelText
            }
        }
        IconButton {
            visible: root.vm.IsDeveloperMode
            text: qsTrId("Settings_WiFi")
            icon: root.vm.WifiIcon
            color: Theme.soft
            command: root.vm.OpenWifiSettings
            GM.path: "mainmenu/wifi"
        }
        IconButton {
            text: qsTrId("MainMenu_Exit_Header")
            // Hidden on a group's page, where this button would look like the way back to the main menu.
            visible: root.vm.OpenGroup === null
            icon: "Icon.Power"
            color: Theme.soft
            command: root.vm.SystemHomeCommand
            GM.path: "mainmenu/home"
        }
    }
    // The invisible tap area for the hidden modes.
    MouseArea {
        width: root.width / 2
        height: 72
        enabled: root.vm.OpenGroup === null
        onPressed: root.vm.ToggleDevelopmentModeCommand.Execute()
        GM.path: "mainmenu/title"
    }
    TileGrid {
        vm: root.vm
        items: root.vm.OpenGroup ? root.vm.GroupItems : root.vm.Items
    }
}
