import QtQuick
import Orvo.Framework

// One icon by its key; a key without an icon shows a question mark.
Text {
    property string icon
    property real size: IconSizes.Small

    text: icon === "" ? "" : Icons.Glyph(icon) || Icons.Glyph("Icon.Not.Found")
    color: Theme.dark
    textFormat: Text.PlainText
    horizontalAlignment: Text.AlignHCenter
    verticalAlignment: Text.AlignVCenter
    font.family: Theme.iconFont
    font.pixelSize: size
    Accessible.ignored: true
}
