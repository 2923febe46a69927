import QtQuick
import Orvo.Framework

// A PageView below a bar with the page's name and the way back.
Item {
    id: root

    property alias title: top.text
    property alias backCommand: top.backCommand
    property alias tools: top.content
    property alias actions: page.actions
    property alias mainAction: page.mainAction
    readonly property alias column: page.column
    default property alias content: page.content

    children: [
        TopBar {
            id: top
            width: root.width
            backText: qsTrId("Service_Back")
            isManualEnabled: false
        },
        PageView {
            id: page
            anchors.fill: parent
            anchors.topMargin: top.height - Theme.edge
        }
    ]
}
