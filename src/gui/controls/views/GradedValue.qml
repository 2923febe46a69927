import QtQuick
import QtQuick.Layouts
import Orvo.Framework
import Orvo.Controls

// The look of result boxes and graded labels: a tile in the colour of the grade, the value, and the grade in words.
Rectangle {
    id: root

    property string title
    property string value
    property string unit
    property string icon
    property int iconScaleX: 1
    property int iconScaleY: 1
    property int grade: -2
    property string gradeText
    property color gradeColor: Theme.card
    readonly property bool isGraded: gradeText !== ""

    implicitWidth: 285
    implicitHeight: 108
    radius: Theme.buttonRadius
    color: Theme.page

    Rectangle {
        id: tile
        visible: root.icon !== ""  // without a value its place stays free
        x: 10
        y: 10
        width: root.width < 240 ? 44 : 60
        height: root.height - 20
        radius: 7
        color: root.isGraded ? root.gradeColor : Theme.card
        border.color: Qt.darker(color, 1.12)
        ResultIcon {
            anchors.centerIn: parent
            width: tile.width - 10
            height: width
            icon: root.icon
            scaleX: root.iconScaleX
            scaleY: root.iconScaleY
            color: root.isGraded && root.grade < 0 ? Theme.card : Theme.ink
        }
    }
    ColumnLayout {
        anchors.fill: parent
        anchors.margins: 10
        anchors.leftMargin: tile.width + 20
        anchors.bottomMargin: 4
        spacing: 0

        RowLayout {
            spacing: 4
            PlainText {
                Layout.fillWidth: true
                text: root.title
                color: Theme.soft
                font.pixelSize: Theme.labelText
            }
            Icon {
                icon: root.isGraded ? IconSelector.GetToleranceIcon(root.grade) : ""
                size: 20
            }
            PlainText {
                text: root.grade === -1 && root.isGraded ? qsTrId("ResultBox_Outside") : root.gradeText
                font.pixelSize: Theme.labelText
                font.weight: Font.Medium
            }
        }
        Item {
            Layout.fillWidth: true
            Layout.fillHeight: true
            NumberText {
                id: number
                x: minusWidth
                anchors.verticalCenter: parent.verticalCenter
                value: root.value
                minusHangs: true
                size: Math.min(Theme.valueText, parent.height * 0.9)
                room: parent.width - x - unit.implicitWidth - 6
            }
            PlainText {
                id: unit
                readonly property bool isLong: root.unit.length > 7
                x: number.x + number.implicitWidth * number.scale + 6
                anchors.bottom: number.baseline
                anchors.bottomMargin: -4
                // A long unit such as "mm/100 mm" takes two lines.
                text: isLong ? root.unit.replace("/", "/\n") : root.unit
                color: Theme.soft
                font.pixelSize: isLong ? Theme.smallestText : Theme.smallText
            }
        }
    }
}
