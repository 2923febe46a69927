import QtQuick
import Orvo.Framework

// Every text on the screen. Names of machines, files and devices are shown as they are written, never as markup.
Text {
    textFormat: Text.PlainText
    color: Theme.ink
    elide: Text.ElideRight
    horizontalAlignment: Text.AlignLeft  // otherwise Arabic texts leave their icons and values: pages are not mirrored
    font.family: Theme.textFont
    font.pixelSize: Theme.bodyText
    fontSizeMode: wrapMode !== Text.NoWrap ? Text.VerticalFit : Theme.smallText > Theme.smallestText && font.pixelSize <= Theme.labelText ? Text.HorizontalFit : Text.FixedSize
    minimumPixelSize: Theme.smallestText
}
