import QtQuick
import QtQuick.Layouts
import Orvo.Framework
import Orvo.Dialogs
import Orvo.Controls
import Orvo.Straightness

// Both measuring pages: their cards at the left, the table at the right, the settings below them.
PageView {
    id: root

    required property BaseMeasurementPageVM page
    property bool isTableEnabled: true
    // The row to tap next; -1 while something else comes next.
    property int nextRow: -1
    property string clearText
    // The children of a RowLayout: the cards beside the table, and further buttons of the bar.
    property alias cards: cardLayout.data
    property alias moreActions: moreLayout.data
    property bool showsMoreActions: true

    GM.path: "straightness"

    GridLayout {
        columns: 2
        columnSpacing: Theme.gap
        rowSpacing: Theme.gap

        RowLayout {
            id: cardLayout
            spacing: Theme.gap
        }
        ResultTable {
            Layout.preferredWidth: root.column
            Layout.fillHeight: true
            enabled: root.isTableEnabled
            opacity: enabled ? 1 : 0.6
            editsDistances: true
            nextIndex: root.nextRow
            vm: root.page.ResultTable
        }
        ReferenceModeSelector {
            Layout.fillWidth: true
            vm: root.page.ReferenceMode
        }
        FilterStepper {
            Layout.preferredWidth: root.column
            filter: root.page.Filter
        }
    }

    actions: [
        PageAction {
            icon: "Icon.Delete"
            text: root.clearText
            command: root.page.ClearValuesCommand
        },
        RowLayout {
            id: moreLayout
            Layout.fillWidth: false
            spacing: Theme.gap
            visible: root.showsMoreActions
        },
        MessagePlace {
            Layout.fillWidth: true
            Layout.preferredWidth: 2 * root.column - Theme.actionWidth - (moreLayout.visible ? moreLayout.implicitWidth + Theme.gap : 0)
        }
    ]
    mainAction: [
        MainAction {
            visible: root.page.NeedsDistances
            icon: "Icon.Prepare"
            text: qsTrId("ResultPage_EnterDistances")
            command: root.page.DistancesCommand
        },
        MainAction {
            visible: !root.page.NeedsDistances && root.page.NeedsDevices
            icon: "Icon.Prepare.Connect"
            text: qsTrId("MeasurementPage_Buttons_ChooseUnits")
            command: root.page.DevicesCommand
        },
        TakeValueButton {
            visible: !root.page.NeedsDistances && !root.page.NeedsDevices && !root.page.IsComplete
            fill: root.nextRow < 0 ? Theme.active : Theme.sand
            command: root.page.TakeValueCommand
            GM.path: "straightness/take"
        },
        MainAction {
            visible: root.page.IsComplete
            icon: "Icon.Geo.Result"
            text: qsTrId("MeasurementPage_Buttons_ShowResult")
            command: root.page.ResultCommand
        }
    ]
}
