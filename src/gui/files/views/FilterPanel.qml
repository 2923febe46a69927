pragma ComponentBehavior: Bound
import QtQuick
import QtQuick.Layouts
import Orvo.Framework
import Orvo.Files

// One group of the filter editor: a heading and its tags.
ColumnLayout {
    id: root

    property string title
    required property ObjectListModel items
    required property Command command

    spacing: Theme.step

    PlainText {
        text: root.title
        color: Theme.soft
        font.pixelSize: Theme.labelText
    }
    ListView {
        id: tags
        Layout.fillWidth: true
        Layout.fillHeight: true
        clip: true
        spacing: Theme.touchGap
        boundsBehavior: Flickable.StopAtBounds
        model: root.items
        delegate: CommandButton {
            required property FilterItemVM modelData
            width: tags.width
            text: modelData.ViewTag
            icon: modelData.IsSelected ? "Icon.Checkbox.On" : modelData.Icon
            selected: modelData.IsSelected
            command: root.command
            parameter: modelData.Tag
        }
    }
}
