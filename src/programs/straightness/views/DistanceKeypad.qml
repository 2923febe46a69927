import QtQuick
import Orvo.Framework
import Orvo.Dialogs
import Orvo.Straightness

// Connects the keypad to the active row of a table. It has no size: the row shows what is typed, and may be scrolled
// out of view meanwhile.
InputField {
    id: root

    required property PointTableVM table
    readonly property bool isOpen: table.OpenDistanceKeyboard

    width: 0
    height: 0
    opacity: 0
    classification: Enum.Classification.Medium
    negatable: true
    description: Converters.StringFormat(qsTrId("Straightness_Distance_PositionOf"), table.ActiveIndex + 1)
    onRealValueChanged: table.TypeDistance(realValue)
    onHasKeyboardFocusChanged: if (!hasKeyboardFocus)
        table.CloseAndSubmitCommand.Execute()
    onIsOpenChanged: if (!isOpen && hasKeyboardFocus)
        Gui.CloseSidebar(Gui.Right)
    Focus.group: "distance"
    Focus.responder: NumericKeyboardResponder {
        buttons: [
            ButtonInfo {
                text: qsTrId("Keyboard_Next")
                icon: "Icon.Arrow.Forward"
                command: root.table.EditNextDistanceCommand
            },
            ButtonInfo {
                text: qsTrId("Keyboard_Done")
                command: root.table.CloseAndSubmitCommand
            }
        ]
    }

    Connections {
        target: root.table

        function onEditingStarted(distance: double) {
            root.realValue = NaN; // else the same distance as at the point before would not be replaced, but extended
            root.realValue = distance;
            root.forceActiveFocus();
        }
    }
}
