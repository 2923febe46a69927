import QtQuick
import QtQuick.Layouts
import Orvo.Framework
import Orvo.Controls
import Orvo.Shaft

// One measurement. A tap opens a second line with its time, its details and the button that deletes it.
Tappable {
    id: root

    required property FullResultTableVM table
    required property FullResultTableItemVM vm
    required property int index
    // Where the table has its columns.
    property real valuesX
    property real valuesWidth

    height: vm.IsExpanded ? 140 : 68
    onClicked: vm.IsExpanded = !vm.IsExpanded
    GM.path: "resulttable/row" + index

    Rectangle { anchors.fill: parent; color: Theme.page; visible: root.vm.IsExpanded || root.pressed }
    Rectangle { anchors.bottom: parent.bottom; width: parent.width; height: Theme.hairline; color: Theme.sand }
    Item {
        width: parent.width
        height: 68

        ToggleSwitch {
            x: Theme.gap
            anchors.verticalCenter: parent.verticalCenter
            visible: !root.vm.IsAdjusted
            enabled: Gui.IsEditable && !root.vm.NoInstance
            checked: root.vm.Use
            onToggled: checked => root.vm.Use = checked
            GM.path: "resulttable/use" + root.index
        }
        PlainText { x: 108; anchors.verticalCenter: parent.verticalCenter; text: root.vm.Index; font.pixelSize: Theme.titleText; font.weight: Font.Medium }
        Icon { x: 164; anchors.verticalCenter: parent.verticalCenter; icon: root.vm.MethodIcon }
        PlainText {
            x: 204
            width: root.valuesX - x
            anchors.verticalCenter: parent.verticalCenter
            text: (root.vm.IsUncertain ? qsTrId("ResultTable_Uncertain")
                 : root.vm.IsAdjusted ? qsTrId("ResultTable_Adjusted")
                 : root.vm.ShowPointsLabel ? qsTrId("ResultTable_Entered")
                 : Converters.StringFormat(qsTrId("MeasurementPage_QuickTable_Points"), root.vm.PointCount))
                + (root.vm.AutoSelected ? "\n" + qsTrId("ResultTable_AutoSelected") : "")
            color: Theme.soft
            font.pixelSize: Theme.labelText
        }
        ShaftResultRow {
            x: root.valuesX
            width: root.valuesWidth
            anchors.verticalCenter: parent.verticalCenter
            showHeader: false
            symbols: root.table.Symbols
            result: root.vm.Values
            heading: root.table.AverageValues
        }
        NumberText {
            anchors { right: parent.right; rightMargin: 72; verticalCenter: parent.verticalCenter }
            visible: root.vm.QualityAvailable && !isNaN(root.vm.Quality)
            value: root.vm.Quality.toFixed(0)
            unit: "%"
            size: Theme.titleText
        }
        Icon {
            anchors { right: parent.right; rightMargin: Theme.gap; verticalCenter: parent.verticalCenter }
            icon: root.vm.IsExpanded ? "Icon.Chevron.Up" : "Icon.Chevron.Down"
            color: Theme.soft
        }
    }
    RowLayout {
        anchors { left: parent.left; right: parent.right; bottom: parent.bottom; margins: Theme.touchGap; leftMargin: 108 }
        visible: root.vm.IsExpanded
        spacing: Theme.gap

        PlainText { Layout.fillWidth: true; text: root.vm.MeasurementTimeAsString; color: Theme.soft }
        CommandButton {
            Layout.preferredHeight: Theme.touch
            visible: root.vm.DetailsAvailable
            enabled: root.vm.DetailsIsEnabled
            icon: "Icon.Info"
            text: qsTrId("ResultTable_Details")
            command: root.table.DetailsCommand
            parameter: root.vm
        }
        CommandButton {
            Layout.preferredHeight: Theme.touch
            enabled: Gui.IsEditable
            icon: "Icon.Delete"
            text: qsTrId("ResultTable_Delete")
            command: root.table.DeleteCommand
            parameter: root.vm
        }
    }
}
