pragma ComponentBehavior: Bound
import QtQuick
import QtQuick.Layouts
import Orvo.Framework
import Orvo.Reports

// The templates with the thumbnails of their first pages.
Item {
    id: root
    required property TemplateListVM vm

    ColumnLayout {
        anchors.fill: parent
        anchors.margins: Theme.edge
        spacing: Theme.gap

        PlainText {
            Layout.fillWidth: true
            text: qsTrId("ReportPage_Template")
            font.pixelSize: Theme.titleText
            font.weight: Font.Medium
        }
        ListView {
            id: list
            Layout.fillWidth: true
            Layout.fillHeight: true
            clip: true
            spacing: Theme.touchGap
            boundsBehavior: Flickable.StopAtBounds
            model: root.vm.Templates

            delegate: Tappable {
                id: entry
                required property TemplateVM modelData

                width: list.width
                height: 236
                text: modelData.Name
                command: root.vm.SetTemplate
                parameter: modelData.FileName

                Rectangle {
                    anchors.fill: parent
                    radius: Theme.buttonRadius
                    color: entry.modelData.IsSelected ? Theme.softActive : entry.pressed ? Theme.pressed(Theme.page) : Theme.page
                }
                RowLayout {
                    anchors.fill: parent
                    anchors.margins: Theme.touchGap
                    spacing: Theme.gap

                    Rectangle {
                        Layout.fillHeight: true
                        Layout.preferredWidth: 152
                        color: Theme.card
                        border.color: Theme.sand
                        Image {
                            anchors.fill: parent
                            anchors.margins: 1
                            source: entry.modelData.Thumbnail
                            sourceSize.width: 152
                        }
                    }
                    PlainText {
                        Layout.fillWidth: true
                        text: entry.text
                        wrapMode: Text.Wrap
                        font.weight: Font.Medium
                    }
                }
                Icon {
                    anchors { right: parent.right; top: parent.top; margins: Theme.touchGap }
                    visible: entry.modelData.IsSelected
                    icon: "Icon.Ok"
                }
            }
        }
        CommandButton {
            Layout.fillWidth: true
            primary: true
            icon: "Icon.Ok"
            text: qsTrId("ReportPage_TemplateDone")
            command: root.vm.RequestCloseCommand
            ButtonProperties.bindToKey: "Return, Escape"
        }
    }
}
