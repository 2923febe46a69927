// Only tests and the gallery use this file: no page needs it.
import QtQuick
import Orvo.Framework
import Orvo.Controls

// Runs its command only after it has been held down for a while.
Tappable {
    id: root

    property Command heldCommand: null
    property string icon
    property alias holdTime: hold.holdTime
    property alias progressSegments: hold.progressSegments
    // Fills up in steps.
    property bool segmentProgressBar: false
    readonly property bool inProgress: hold.progress > 0
    readonly property bool canRun: canExecute(heldCommand, parameter, heldCommand ? heldCommand.Revision : 0)

    implicitWidth: 194
    implicitHeight: 84
    enabled: canRun
    onPressedChanged: pressed ? hold.Press() : hold.Release()

    HoldToConfirm {
        id: hold
        onConfirmed: {
            if (root.heldCommand && root.canRun)
                root.heldCommand.Execute(root.parameter);
        }
    }
    Rectangle {
        anchors.fill: parent
        radius: Theme.buttonRadius
        color: Theme.sand
        opacity: root.enabled ? 1 : 0.45
    }
    Item {
        width: parent.width * (root.segmentProgressBar ? hold.segmentedProgress : hold.progress) / 100
        height: parent.height
        clip: true
        Rectangle {
            width: root.width
            height: root.height
            radius: Theme.buttonRadius
            color: Theme.active
        }
    }
    Row {
        anchors.centerIn: parent
        spacing: 14
        opacity: root.enabled ? 1 : 0.45
        Icon {
            anchors.verticalCenter: parent.verticalCenter
            visible: root.icon !== ""
            icon: root.icon
            color: Theme.ink
        }
        PlainText {
            anchors.verticalCenter: parent.verticalCenter
            text: root.text
            font.weight: Font.Medium
        }
    }
}
