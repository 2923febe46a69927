import QtQuick
import QtQuick.Layouts
import Orvo.Framework
import Orvo.Controls

// One value with its grade, and below it the move that corrects it. The amount has no sign: words give the way.
Card {
    id: root

    required property GradedLabelVM result
    property alias title: tile.title
    property bool isAngle: true
    property bool isVertical: false
    property bool isMirrored: false
    // What is moved, how far, and the way for a positive and for a negative amount.
    property string moved
    property real correction: NaN
    property string ifPositive
    property string ifNegative
    property string icon
    // Leads to the distance without which the move is unknown.
    property Command distanceCommand: null

    readonly property string value: tile.value
    readonly property string gradeText: tile.gradeText
    readonly property string amount: Units.Current.Length(Math.abs(correction), Enum.Classification.Small)
    readonly property bool isZero: Number(amount) === 0
    readonly property string advice: isNaN(result.RealValue) ? ""
                                   : isNaN(correction) ? ""
                                   : isZero ? qsTrId("FootField_NoMove") : correction > 0 ? ifPositive : ifNegative

    Layout.fillWidth: true
    Layout.fillHeight: true

    GradedLabel {
        id: tile
        anchors { left: parent.left; right: parent.right; top: parent.top; margins: 10 }
        height: Math.min(implicitHeight + 24, root.height * 0.56)
        label: root.result
        icon: root.result.ResultIcon === "" ? "" : (root.isVertical ? "SheaveV" : "SheaveH") + root.result.ResultIcon
        iconScaleX: root.isMirrored ? -1 : 1
        iconScaleY: 1
        value: root.isAngle ? Units.Current.Angle(root.result.RealValue, Enum.Classification.Degree2D) + (isNaN(root.result.RealValue) ? "" : "°")
                            : Units.Current.Length(root.result.RealValue, Enum.Classification.Small)
        unit: root.isAngle ? "" : Units.Current.Unit(Enum.Quantity.Length, Enum.Classification.Small)
    }
    RowLayout {
        anchors { left: parent.left; right: parent.right; top: tile.bottom; bottom: parent.bottom }
        anchors { leftMargin: 20; rightMargin: 20 }
        spacing: Theme.step

        LetterBadge {
            visible: !isNaN(root.correction)
            text: root.moved
        }
        CommandButton {
            Layout.fillWidth: true
            Layout.preferredHeight: 60
            visible: root.distanceCommand !== null && Gui.IsEditable && isNaN(root.correction) && !isNaN(root.result.RealValue)
            icon: "Icon.Edit"
            text: qsTrId("Pulvo_MeasurementPage_NeedsDistance")
            textSize: fittingTextSize
            command: root.distanceCommand
            GM.path: "./distance"
        }
        PlainText {
            Layout.fillWidth: true
            Layout.leftMargin: 2
            visible: text !== ""
            text: root.advice
            color: isNaN(root.correction) ? Theme.soft : Theme.ink
            font.pixelSize: Theme.labelText
            font.weight: isNaN(root.correction) ? Font.Normal : Font.Medium
            wrapMode: Text.Wrap
            maximumLineCount: 2
        }
        Icon {
            visible: icon !== ""
            icon: isNaN(root.correction) ? "" : root.isZero ? "Icon.Ok" : root.icon
        }
        NumberText {
            visible: !isNaN(root.correction)
            value: root.amount
            unit: Units.Current.Unit(Enum.Quantity.Length, Enum.Classification.Small)
            size: value.length > 4 ? 0.8 * Theme.valueText : Theme.valueText
        }
    }
}
