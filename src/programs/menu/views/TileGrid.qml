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
    width: parent.width - 2 * x
    spacing: Theme.gap

    Repeater {
        id: tiles
        onCountChanged: root.forceLayout() // a second tap can come before the next frame
        MenuTile {
            required property MenuItem modelData
            width: modelData.HorizontalFill ? root.width : (root.width - 3 * root.spacing) / 4
            item: modelData
            vm: root.vm
        }
    }
}
