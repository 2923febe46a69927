pragma ComponentBehavior: Bound
import QtQuick
import Orvo.Framework
import Orvo.Menu

Flow {
    id: root

    required property MainMenuViewModel vm
    property alias items: tiles.model

    x: 24
    y: 80
    width: 4 * 296 + 3 * spacing
    spacing: Theme.gap

    Repeater {
        id: tiles
        MenuTile {
            required property MenuItem modelData
            item: modelData
            vm: root.vm
        }
    }
}
