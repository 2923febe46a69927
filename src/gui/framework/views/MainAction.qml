import QtQuick
import QtQuick.Layouts
import Orvo.Framework

// The next thing to do on a PageView. The main button of the display unit presses it.
CommandButton {
    ButtonProperties.isDefault: true
    Layout.fillWidth: true
    Layout.fillHeight: true
    primary: true
}
