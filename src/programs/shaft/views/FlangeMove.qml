import QtQuick
import Orvo.Framework
import Orvo.Shaft

// How far to move a vertical machine on its flange in one direction, with an arrow and words for the way.
Item {
    id: root

    property CouplingViewModel coupling: null
    property bool isHorizontalView
    property bool needsShims: false
    readonly property real offset: coupling ? coupling.Offset : NaN
    readonly property string amount: Units.Current.Length(Math.abs(offset), Enum.Classification.Small)
    readonly property bool moves: Number(amount) > 0
    readonly property int clock: isHorizontalView ? (offset > 0 ? 9 : 3) : (offset > 0 ? 6 : 12)
    readonly property string words: moves ? Converters.StringFormat(qsTrId("ResultPage_Towards"), clock) : qsTrId("FootField_NoMove")

    height: box.height
    GM.path: isHorizontalView ? "flangemove_h" : "flangemove_v"

    PlainText {
        width: box.width
        anchors.verticalCenter: parent.verticalCenter
        visible: !root.isHorizontalView && root.needsShims
        text: qsTrId("ResultPage_ShimsFirst")
        color: Theme.soft
        wrapMode: Text.Wrap
        font.pixelSize: Theme.labelText
    }
    Rectangle {
        id: box
        anchors.right: parent.right
        width: 200
        height: 104
        radius: Theme.buttonRadius
        color: Theme.card
        border.color: Theme.soft

        PlainText { x: 14; y: 12; width: box.width - 20; text: root.words; font.pixelSize: Theme.labelText; font.weight: Font.Medium; fontSizeMode: Text.HorizontalFit }
        Icon {
            id: arrow
            x: 10
            y: 68 - height / 2
            size: root.moves ? 44 : 32
            icon: root.moves ? "Icon.Move.Up" : "Icon.Ok"
            // The pictures have 12 and 9 o'clock on the right.
            rotation: !root.moves ? 0 : root.clock >= 9 ? 90 : -90
            color: Theme.ink
        }
        NumberText {
            x: arrow.x + arrow.width + 4
            anchors.verticalCenter: arrow.verticalCenter
            value: root.amount
            unit: Units.Current.Unit(Enum.Quantity.Length, Enum.Classification.Small)
            size: Theme.valueText
            room: box.width - x - 10
        }
    }
}
