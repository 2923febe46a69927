pragma ComponentBehavior: Bound
import QtQuick
import Orvo.Framework
import Orvo.System

Item {
    id: root

    required property LanguageSettingsVM vm

    ListView {
        anchors.fill: parent
        spacing: Theme.touchGap
        clip: true
        boundsBehavior: Flickable.StopAtBounds
        model: root.vm.AvailableLanguages
        delegate: CommandButton {
            required property LanguageListItemVM modelData
            GM.path: modelData.LanguagePath
            width: root.width
            height: 72
            selected: modelData.IsSelected
            icon: selected ? "Icon.Ok" : ""
            text: modelData.NativeName
            command: root.vm.SelectLanguageCommand
            parameter: modelData
        }
    }
}
