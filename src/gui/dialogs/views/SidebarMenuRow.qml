import QtQuick
import Orvo.Framework
import Orvo.Dialogs

Tappable {
    id: root

    required property SideMenuItemBase modelData
    required property SidebarMenuVM menu
    readonly property SidebarToggleVM toggle: modelData as SidebarToggleVM
    readonly property SidebarCommandVM action: modelData as SidebarCommandVM
    readonly property color ink: modelData.IsSelected ? Theme.ink : Theme.card

    GM.path: modelData.ComponentPath
    implicitHeight: 92
    enabled: modelData.IsEnabled
    opacity: enabled ? 1 : 0.45
    text: qsTrId(modelData.Title)
    command: toggle ? toggle.ToggleCommand : action ? action.Command : menu.SelectCommand
    parameter: modelData

    Rectangle {
        anchors.fill: parent
        radius: Theme.buttonRadius
        // A switch shows on the softer colour.
        color: !root.modelData.IsSelected ? Theme.card : root.toggle ? Theme.softActive : Theme.active
        opacity: root.modelData.IsSelected ? 1 : root.pressed ? 0.3 : 0.08
    }
    Icon {
        x: 18
        width: 44
        anchors.verticalCenter: parent.verticalCenter
        icon: root.modelData.Icon
        color: root.ink
        size: IconSizes.Medium
    }
    Column {
        x: 78
        width: (state.visible ? state.x : parent.width) - x - 12
        anchors.verticalCenter: parent.verticalCenter
        spacing: 4
        PlainText {
            width: parent.width
            text: root.text
            color: root.ink
            font.pixelSize: value.visible ? Theme.labelText : Theme.bodyText
            font.weight: value.visible ? Font.Normal : Font.Medium
            wrapMode: value.visible ? Text.NoWrap : Text.Wrap
            maximumLineCount: 2
        }
        PlainText {
            id: value
            width: parent.width
            visible: text !== ""
            text: NumericText.WithMinus(root.modelData.Description)
            color: root.ink
            font.pixelSize: 28
            fontSizeMode: Text.HorizontalFit
            minimumPixelSize: FontSizes.Medium
            font.weight: Font.Medium
        }
    }
    ToggleSwitch {
        id: state
        anchors.right: parent.right
        anchors.rightMargin: 12
        anchors.verticalCenter: parent.verticalCenter
        visible: root.toggle !== null
        text: root.text
        checked: root.toggle !== null && root.toggle.IsChecked
        onToggled: root.toggle.ToggleCommand.Execute()
    }
}
