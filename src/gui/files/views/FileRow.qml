pragma ComponentBehavior: Bound
import QtQuick
import QtQuick.Layouts
import Orvo.Framework
import Orvo.Files

ListRow {
    id: root

    required property FileItemVM modelData
    required property FileListVM list
    property bool showsCommands: true

    implicitHeight: 80
    selected: modelData.IsCheckboxChecked || modelData.IsSelected
    Accessible.name: modelData.DisplayName
    GM.path: "./" + modelData.GuiPath
    onClicked: list.Tap(modelData)
    Component.onCompleted: list.LoadThumbnail(modelData)

    RowLayout {
        width: root.width - 2 * Theme.edge
        spacing: Theme.gap

        Icon {
            visible: root.list.IsSelecting || root.list.IsPicking
            icon: root.selected ? "Icon.Checkbox.On" : "Icon.Checkbox.Off"
            size: 36
        }
        FittedPicture {
            Layout.preferredWidth: root.list.IsPicking ? 96 : 64
            Layout.preferredHeight: 64
            vm: root.modelData.Thumbnail

            Icon {
                anchors.centerIn: parent
                visible: !root.modelData.Thumbnail.IsLoaded
                icon: root.modelData.Icon
                size: 36
            }
            Icon {
                anchors { right: parent.right; bottom: parent.bottom }
                visible: root.modelData.IsTemplate
                icon: "Icon.Filter.Template"
                size: 20
            }
        }
        ColumnLayout {
            spacing: 2

            PlainText {
                Layout.fillWidth: true
                text: root.modelData.DisplayName
                elide: Text.ElideMiddle
            }
            PlainText {
                Layout.fillWidth: true
                text: root.modelData.IsDownloading ? qsTrId("FileManager_Downloading") : root.modelData.Description
                color: Theme.soft
                font.pixelSize: Theme.smallText
            }
        }
        PlainText {
            text: root.modelData.DateAsString
            color: Theme.soft
            font.pixelSize: Theme.labelText
        }
        RowLayout {
            Layout.minimumWidth: 176
            Layout.maximumWidth: 176
            visible: root.showsCommands

            Item {
                Layout.fillWidth: true
            }
            LayoutRepeater {
                model: root.modelData.FileCommands

                CommandButton {
                    required property FileCommand modelData
                    Layout.preferredHeight: Theme.touch
                    Layout.preferredWidth: 168
                    text: modelData.Name
                    icon: modelData.IconKey
                    enabled: !root.modelData.IsDownloading
                    command: modelData
                    parameter: root.modelData
                    GM.path: "./" + modelData.Key
                }
            }
        }
    }
}
