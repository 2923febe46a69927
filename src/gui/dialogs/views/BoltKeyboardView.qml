pragma ComponentBehavior: Bound
import QtQuick
import Orvo.Framework
import Orvo.Dialogs

// Flanges have an even number of bolts.
KeyboardPage {
    id: root

    required property BoltKeyboard vm

    keyboard: vm

    Grid {
        id: grid
        anchors.fill: parent
        columns: 2
        spacing: Theme.touchGap
        Repeater {
            model: ["4", "6", "8", "10"]
            KeyboardKey {
                required property string modelData
                width: (grid.width - grid.spacing) / 2
                height: (grid.height - grid.spacing) / 2
                text: modelData
                keys: modelData[0]
                onClicked: root.vm.SetString(modelData)
            }
        }
    }
}
