import QtQuick
import Orvo.Framework
import Orvo.Help

// A heading and its text. The section that the user came for is marked.
Rectangle {
    id: root

    required property ManualSectionVM modelData
    property bool isChapter
    property bool isMarked
    readonly property string style: "<style>p, ul, ol { margin: 0 0 10px 0; line-height: 120%; } li { margin-bottom: 4px; line-height: 120%; } a { color: " + Qt.darker(Theme.selection, 1.4) + "; }</style>"

    signal linkActivated(string link)

    height: content.height + 2 * content.y
    radius: Theme.cardRadius
    color: isMarked ? Theme.page : "transparent"
    border.width: isMarked ? 2 : 0
    border.color: Theme.active

    Column {
        id: content
        x: Theme.edge + 6
        y: Theme.gap
        width: parent.width - 2 * x
        spacing: Theme.step

        PlainText {
            width: parent.width
            text: root.modelData.Title
            wrapMode: Text.Wrap
            font.pixelSize: Theme.titleText * (root.isChapter ? 1.3 : 1)
            font.weight: Font.Medium
        }
        // The manual is our own text, so it may be markup.
        PlainText {
            width: parent.width
            visible: root.modelData.Html !== ""
            textFormat: Text.RichText
            text: root.style + root.modelData.Html
            elide: Text.ElideNone
            wrapMode: Text.Wrap
            onLinkActivated: link => root.linkActivated(link)
        }
    }
}
