import QtQuick
import QtQuick.Layouts
import Orvo.Framework

// A number or a heading in a row of a table. The cells of a row share its width.
PlainText {
    property string value
    property bool isHeading: false

    Layout.fillWidth: true
    Layout.preferredWidth: 100
    text: NumericText.WithMinus(value)
    color: isHeading ? Theme.soft : Theme.ink
    horizontalAlignment: Text.AlignRight
    elide: Text.ElideNone
    fontSizeMode: Text.HorizontalFit
    minimumPixelSize: 12
    font.pixelSize: isHeading ? Theme.smallText : FontSizes.TableBody
}
