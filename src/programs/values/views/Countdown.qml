import QtQuick
import Orvo.Framework
import Orvo.Values

// How long the recording still takes, and a bar that runs down to the next value.
Item {
    id: root
    required property MeasurementPageVM vm

    PlainText {
        id: label
        anchors.baseline: time.baseline
        text: qsTrId("Values_TimeLeft")
        color: Theme.soft
        font.pixelSize: Theme.labelText
    }
    PlainText {
        id: time
        anchors.right: parent.right
        y: 4
        width: Math.min(implicitWidth, parent.width - label.width - Theme.step)
        text: root.vm.TimeLeftAsString
        font.weight: Font.Medium
        fontSizeMode: Text.HorizontalFit
        minimumPixelSize: Theme.smallestText
    }
    PlainText {
        anchors.bottom: track.top
        anchors.bottomMargin: 4
        text: qsTrId("Values_NextValue")
        color: Theme.soft
        font.pixelSize: Theme.labelText
    }
    Rectangle {
        id: track
        anchors.bottom: parent.bottom
        width: parent.width
        height: 12
        radius: 6
        color: Theme.sand
        Rectangle {
            id: bar
            property real part: 0
            width: parent.width * part
            height: parent.height
            radius: 6
            color: Theme.active
        }
    }
    NumberAnimation {
        id: countdown
        target: bar
        property: "part"
        from: 1
        to: 0
        duration: 1000 * root.vm.Interval
    }
    Connections {
        target: root.vm
        function onValueTaken() {
            countdown.restart();
        }
    }
}
