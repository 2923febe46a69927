pragma ComponentBehavior: Bound
import QtQuick
import QtQuick.Layouts
import Orvo.Framework
import Orvo.Straightness

// The distances, and the names of bores.
Card {
    id: root

    required property PrepareTableViewModel vm
    property alias emptyText: list.emptyText
    // Where the system's keyboard begins, if it is shown and says where it is.
    property real keyboardTop: InputMethod.visible && InputMethod.keyboardRectangle.height > 0
                               ? mapFromItem(null, 0, InputMethod.keyboardRectangle.y).y : Infinity

    // The bore may move to another row, also out of view.
    function editName(index: int) {
        const row = vm.StoreAndFind(index);
        Gui.CloseSidebar(Gui.Right); // the keypad may be that of the guide
        list.positionViewAtIndex(row, ListView.Contain);
        (list.itemAtIndex(row) as TableRow).field.forceActiveFocus(Qt.MouseFocusReason);
    }

    RowLayout {
        id: heading
        x: Theme.gap + 1
        width: parent.width - 2 * x
        height: 60
        spacing: Theme.step

        PlainText {
            Layout.preferredWidth: 72
            text: qsTrId("Straightness_Table_Number")
            color: Theme.soft
            font.pixelSize: Theme.smallText
        }
        TableCell {
            Layout.maximumWidth: 260
            isHeading: true
            rightPadding: 10
            value: qsTrId("Straightness_Table_Distance") + "\n" + Units.Current.Unit(Enum.Quantity.Length, Enum.Classification.Medium)
        }
        TableCell {
            Layout.preferredWidth: root.vm.ShowName ? 160 : 1
            isHeading: true
            leftPadding: 18
            horizontalAlignment: Text.AlignLeft
            value: root.vm.ShowName ? qsTrId("NameField_Name") : ""
        }
    }
    RowList {
        id: list
        anchors { left: parent.left; right: parent.right; top: heading.bottom; leftMargin: 1; rightMargin: 1 }
        room: Math.min(parent.height - Theme.step, root.keyboardTop) - heading.height
        rowHeight: Theme.touch + Theme.touchGap
        model: root.vm.Rows
        activeIndex: root.vm.ActiveIndex
        delegate: TableRow {
            id: line

            required property ResultTableRow modelData
            required property int index

            field: name
            width: root.width - 2
            height: list.rowHeight
            isActive: index === root.vm.ActiveIndex
            command: root.vm.SelectRowCommand
            parameter: index

            PlainText {
                Layout.preferredWidth: 72
                text: line.modelData.Index
                color: Theme.soft
                GM.path: "straightness/point" + line.modelData.Index
            }
            DistanceCell {
                Layout.maximumWidth: 260
                table: root.vm
                row: line.modelData
                isEditable: root.vm.CanEditDistances
            }
            Item {
                Layout.fillWidth: true
                Layout.fillHeight: true
                Layout.preferredWidth: root.vm.ShowName ? 160 : 1

                TextInputField {
                    id: name
                    anchors { fill: parent; topMargin: 6; bottomMargin: 5 }
                    visible: root.vm.ShowName
                    enabled: root.vm.CanEditDistances
                    maximumLength: 100
                    // A drag that starts here scrolls the list, and opens no keyboard.
                    activeFocusOnPress: false
                    onReleased: {
                        root.editName(line.index);
                        InputMethod.show();
                    }
                    text: line.modelData.Name
                    onEdited: text => root.vm.SetName(line.index, text)
                    onActiveFocusChanged: if (activeFocus) {
                        root.vm.CloseAndSubmitCommand.Execute();
                        root.vm.SelectRowCommand.Execute(line.index);
                    }
                    GM.path: "straightness/name" + line.modelData.Index
                }
            }
        }
    }
    DistanceKeypad { table: root.vm }
}
