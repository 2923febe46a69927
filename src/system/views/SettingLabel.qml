import QtQuick
import QtQuick.Layouts
import Orvo.Framework

// The name of the setting below it.
PlainText {
    Layout.fillWidth: true
    Layout.topMargin: Theme.step
    color: Theme.soft
    font.pixelSize: Theme.labelText
}
