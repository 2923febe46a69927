import QtQuick
import Orvo.Framework

// One icon by its key; a key without an icon shows a question mark.
Text {
    id: root

    property string icon
    property real size: IconSizes.Small
    readonly property string glyph: icon === "" ? "" : Icons.Glyph(icon) || Icons.Glyph("Icon.Not.Found")
    readonly property bool isDrawing: glyph.length > 2

    // A drawing takes the room of a glyph.
    text: isDrawing ? "\u2003" : glyph
    color: Theme.dark
    textFormat: Text.PlainText
    horizontalAlignment: Text.AlignHCenter
    verticalAlignment: Text.AlignVCenter
    font.family: Theme.iconFont
    font.pixelSize: size
    Accessible.ignored: true

    Image {
        anchors.centerIn: parent
        width: root.size
        height: root.size
        visible: root.isDrawing
        source: root.isDrawing ? "image://icon/" + root.glyph + "/" + String(root.color).slice(-6) : ""
        // Twice the size stays sharp on a scaled screen.
        sourceSize.width: 2 * root.size
        sourceSize.height: 2 * root.size
    }
}
