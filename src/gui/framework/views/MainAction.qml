import QtQuick
import QtQuick.Layouts
import Orvo.Framework

// The next thing to do on a PageView.
CommandButton {
    Layout.fillWidth: true
    Layout.fillHeight: true
    primary: true
}
