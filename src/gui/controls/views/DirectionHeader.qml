import QtQuick
import Orvo.Framework

// Names the direction of a result and says from where the picture shows it.
Row {
    id: root

    property bool isHorizontalView
    // False for a vertical machine, whose directions are named by the clock.
    property bool isHorizontal: true
    property string detail: !isHorizontal ? (isHorizontalView ? qsTrId("ResultPage_Plus3") : qsTrId("ResultPage_Plus12"))
                          : isHorizontalView ? qsTrId("ResultPage_FromAbove") : qsTrId("ResultPage_FromSide")

    spacing: Theme.touchGap

    Rectangle {
        implicitWidth: Math.max(36, letter.implicitWidth + 16)
        implicitHeight: 36
        radius: 8
        color: Theme.dark
        PlainText {
            id: letter
            anchors.centerIn: parent
            text: !root.isHorizontal ? (root.isHorizontalView ? "9–3" : "12–6")
                : root.isHorizontalView ? qsTrId("ResultPage_ViewMode_H") : qsTrId("ResultPage_ViewMode_V")
            color: Theme.card
            font.weight: Font.Bold
        }
    }
    PlainText {
        anchors.verticalCenter: parent.verticalCenter
        visible: root.isHorizontal
        text: root.isHorizontalView ? qsTrId("ResultPage_Horizontal") : qsTrId("ResultPage_Vertical")
        font.weight: Font.Medium
    }
    PlainText {
        anchors.verticalCenter: parent.verticalCenter
        text: root.detail
        color: Theme.soft
        font.pixelSize: Theme.labelText
    }
}
