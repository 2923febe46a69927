import QtQuick
import QtQuick.Layouts
import Orvo.Framework

// A button in the bar of a PageView. Four fit beside the main action; more become narrower.
CommandButton {
    Layout.fillWidth: true
    Layout.fillHeight: true
    Layout.preferredWidth: Math.max(Theme.actionWidth, implicitWidth - 24)
    Layout.maximumWidth: Layout.preferredWidth
}
