pragma ComponentBehavior: Bound
import QtQuick
import QtQuick.Layouts
import Orvo.Framework
import Orvo.Dialogs
import Orvo.Straightness

// Spreads a number of points evenly.
Card {
    id: root

    required property PreparePageViewModel vm

    component Position: InputField {
        Layout.fillWidth: true
        enabled: root.vm.PointCount > 0
        fill: Theme.page
        classification: Enum.Classification.Medium
        negatable: true
        Focus.group: "guide"
        // The end and the interval follow from each other: after either of them, only the start can still be missing.
        Focus.responder: isNaN(root.vm.StartPosition) ? keypad.nextAndClose : keypad.closeOnly
    }

    KeypadButtons {
        id: keypad
        next.command: root.vm.NextFocusCommand
    }
    // Opens the keypad once the page is in the window.
    Timer {
        interval: 0
        running: root.vm.PointGuideVisible
        onTriggered: count.forceActiveFocus()
    }
    ColumnLayout {
        anchors { fill: parent; margins: 20 }
        spacing: Theme.touchGap

        PlainText {
            text: qsTrId("Straightness_Guide_Title")
            font.pixelSize: Theme.titleText
            font.weight: Font.Medium
        }
        InputField {
            id: count
            Layout.fillWidth: true
            fill: Theme.page
            quantity: Enum.Quantity.Number
            classification: Enum.Classification.Large
            largeInfoText: qsTrId(root.vm.BoreCenterMode ? "Straightness_Distance_PositionCount_BC" : "Straightness_Distance_PositionCount")
            isRequired: true
            realValue: root.vm.PointCount > 0 ? root.vm.PointCount : NaN
            onRealValueChanged: root.vm.PointCount = Math.min(realValue || 0, 1e6)
            Focus.group: "guide"
            Focus.priority: 1
            // The positions would replace the distances that were typed.
            Focus.responder: isNaN(root.vm.StartPosition + root.vm.EndPosition) && !root.vm.Table.HasTypedDistance ? keypad.nextAndClose : keypad.closeOnly
            GM.path: "straightness/count"
        }
        Position {
            largeInfoText: qsTrId("Straightness_Distance_Start")
            realValue: root.vm.StartPosition
            onRealValueChanged: root.vm.StartPosition = realValue
            Focus.priority: 2
            Focus.responder: isNaN(root.vm.EndPosition) ? keypad.nextAndClose : keypad.closeOnly
        }
        Position {
            largeInfoText: qsTrId("Straightness_Distance_End")
            realValue: root.vm.EndPosition
            onRealValueChanged: root.vm.EndPosition = realValue
            Focus.priority: 3
        }
        Position {
            largeInfoText: qsTrId("Straightness_Distance_Interval")
            realValue: root.vm.Interval
            onRealValueChanged: root.vm.Interval = realValue
            Focus.priority: 4
        }
        PlainText {
            Layout.fillWidth: true
            Layout.fillHeight: true
            text: qsTrId("Straightness_Guide_Body")
            color: Theme.soft
            font.pixelSize: Theme.labelText
            wrapMode: Text.Wrap
        }
    }
}
