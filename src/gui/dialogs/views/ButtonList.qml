pragma ComponentBehavior: Bound
import QtQuick
import Orvo.Framework
import Orvo.Dialogs

// Buttons of equal width, in a row ("Horizontal") or a column ("Vertical"). The first is the one that most users want:
// it stands out, at the right or on top.
Item {
    id: root

    property var buttons: []
    property string buttonLayout: "Vertical"
    property bool hasPrimary: true
    // The button that Escape presses; -1 for none.
    property int backIndex: -1
    property real buttonHeight: 72
    readonly property int count: repeater.count

    implicitWidth: grid.columns * (200 + grid.spacing) - grid.spacing
    implicitHeight: grid.height

    Grid {
        id: grid
        columns: root.buttonLayout === "Horizontal" ? Math.max(1, root.count) : 1
        spacing: Theme.touchGap
        layoutDirection: Qt.RightToLeft

        Repeater {
            id: repeater
            model: root.buttons
            CommandButton {
                required property int index
                required property ButtonInfo modelData
                readonly property bool isMain: primary && !modelData.deletes
                readonly property string key: modelData.bindToKey !== "" ? modelData.bindToKey : isMain ? "Return" : ""
                GM.path: modelData.name === "" ? "" : "./" + modelData.name
                ButtonProperties.isDefault: isMain
                ButtonProperties.bindToKey: index !== root.backIndex ? key : key === "" ? "Escape" : key + ", Escape"
                width: (root.width - grid.spacing * (grid.columns - 1)) / grid.columns
                height: root.buttonHeight
                primary: root.hasPrimary && index === 0
                text: modelData.text
                icon: modelData.icon
                command: modelData.command
                parameter: modelData.parameter
                onClicked: modelData.clicked()
            }
        }
    }
}
