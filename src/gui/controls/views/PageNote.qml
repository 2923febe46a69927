import QtQuick
import QtQuick.Layouts
import Orvo.Framework

// A quiet line of text with its icon.
RowLayout {
    property alias icon: glyph.icon
    property alias text: label.text

    spacing: Theme.step

    Icon {
        id: glyph
        color: Theme.soft
    }
    PlainText {
        id: label
        Layout.fillWidth: true
        Layout.fillHeight: true
        color: Theme.soft
        font.pixelSize: Theme.labelText
        wrapMode: Text.Wrap
        fontSizeMode: Text.Fit
        minimumPixelSize: 12
        verticalAlignment: Text.AlignVCenter
    }
}
