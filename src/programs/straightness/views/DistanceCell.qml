import QtQuick
import QtQuick.Layouts
import Orvo.Framework
import Orvo.Straightness

// The distance of a row. While it is editable, it looks like a field and a tap opens the keypad.
Item {
    id: root

    required property PointTableVM table
    required property ResultTableRow row
    property bool isEditable: false
    readonly property bool isRefused: !row.CanSubmitDistance && !isNaN(row.Distance)
    readonly property bool isTyped: table.OpenDistanceKeyboard && table.ActiveIndex === row.Index - 1

    Layout.fillWidth: true
    Layout.fillHeight: true
    Layout.preferredWidth: 100

    Tappable {
        anchors.fill: parent
        visible: root.isEditable
        text: Converters.StringFormat(qsTrId("Straightness_Distance_Of"), root.row.Number)
        command: root.table.EditDistanceCommand
        parameter: root.row.Index - 1

        Rectangle {
            anchors { fill: parent; topMargin: 6; bottomMargin: 5 }
            radius: Theme.buttonRadius
            color: Theme.page
            border.width: root.isTyped || root.isRefused ? 3 : 1
            border.color: root.isTyped ? Theme.active : root.isRefused ? Theme.outside : Theme.sand
        }
    }
    // The list may scroll when the keypad opens: a double tap must not open the next distance.
    SecondTapStopper {
        anchors.fill: parent
        isOpen: root.isTyped
    }
    TableCell {
        anchors.verticalCenter: parent.verticalCenter
        x: 4
        width: parent.width - 14
        value: Units.Current.Length(root.row.Distance, Enum.Classification.Medium)
    }
}
