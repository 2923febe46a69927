import QtQuick
import QtQuick.Layouts
import Orvo.Framework

// The next thing to do on a PageView. Return does not press it: on a page, Return ends the typing in a field.
CommandButton {
    ButtonProperties.bindToKey: ""
    Layout.fillWidth: true
    Layout.fillHeight: true
    primary: true
}
