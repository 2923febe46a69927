import QtQuick
import Orvo.Framework

// Shows the running operation, its progress and a button to stop it.
Column {
    id: root

    property string label
    property real progress: 0  // percent
    property Command abortCommand: null
    property bool canCancel: true
    // Closing a dialog that has a close button does not stop the operation.
    property bool isOnlyWayBack: false

    spacing: Theme.gap

    Row {
        width: parent.width
        PlainText {
            width: parent.width - percent.width
            text: root.label
        }
        PlainText {
            id: percent
            text: Math.round(root.progress) + " %"
            font.weight: Font.Medium
        }
    }
    Rectangle {
        width: parent.width
        height: 16
        radius: 8
        color: Theme.sand
        Rectangle {
            width: Math.max(height, parent.width * Math.max(0, Math.min(100, root.progress)) / 100)
            height: parent.height
            radius: parent.radius
            color: Theme.active
            Behavior on width {
                NumberAnimation {
                    duration: Theme.quick
                }
            }
        }
    }
    CommandButton {
        anchors.right: parent.right
        visible: root.canCancel && root.abortCommand !== null
        icon: "Icon.Cancel"
        text: qsTrId("BlockingProgress_Cancel")
        command: root.abortCommand
        ButtonProperties.bindToKey: root.isOnlyWayBack ? "Escape" : ""
    }
}
