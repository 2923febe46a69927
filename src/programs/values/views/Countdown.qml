import QtQuick
import Orvo.Framework
import Orvo.Values

// How long the recording still takes; the bar runs down to the next value.
Item {
    id: root
    required property MeasurementPageVM vm

    PlainText {
        anchors.horizontalCenter: parent.horizontalCenter
        y: 8
        text: qsTrId("Values_TimeLeft")
        color: Theme.soft
        font.pixelSize: Theme.smallText
    }
    PlainText {
        anchors.horizontalCenter: parent.horizontalCenter
        y: 28
        text: root.vm.TimeLeftAsString
        font.pixelSize: Theme.titleText
        font.weight: Font.Medium
    }
    Rectangle {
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
