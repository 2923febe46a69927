pragma ComponentBehavior: Bound
import QtQuick
import Orvo.Framework

// Tiles as on the main menu, below a top bar.
Rectangle {
    id: page
    color: Theme.page

    TopBar {
        width: parent.width
        text: "What do you want to measure?"
        backCommand: Gui.RightSideVM.CloseCommand
        IconButton { icon: "Icon.Wifi"; color: Theme.soft }
    }
    Grid {
        x: 24
        y: 80
        columns: 4
        spacing: Theme.gap
        Repeater {
            model: [["Shaft alignment", "Icon.Program.Horizontal"], ["Flatness", "Icon.Program.BasicFlatness"], ["Straightness", "Icon.Program.Straightness"], ["Values", "Icon.Program.Values"], ["Trend", "Icon.Program.Tremora"], ["Twist", "Icon.Program.Twist"], ["Belt alignment", "Icon.Program.Belt"], ["Vibration", "Icon.Program.Vib"]]
            Tappable {
                id: tile
                required property var modelData
                width: 296
                height: 200
                text: modelData[0]
                Card {
                    anchors.fill: parent
                    color: tile.pressed ? Theme.pressed(Theme.card) : Theme.card
                    Rectangle {
                        x: 24
                        y: 24
                        width: 80
                        height: 80
                        radius: Theme.cardRadius
                        color: Theme.softActive
                        Icon { anchors.centerIn: parent; icon: tile.modelData[1]; size: IconSizes.Large }
                    }
                    PlainText { x: 24; y: 146; text: tile.text; font.pixelSize: Theme.titleText; font.weight: Font.Medium }
                }
            }
        }
        CommandButton { width: 296; height: 112; icon: "Icon.Camera" }
        CommandButton { width: 296; height: 112; icon: "Icon.QR"; text: "Scan" }
        CommandButton { width: 296; height: 112; icon: "Icon.FileManager"; text: "Measurements" }
        CommandButton { width: 296; height: 112; icon: "Icon.Settings.Cloud"; fill: Theme.soft; ink: Theme.card }
    }
}
