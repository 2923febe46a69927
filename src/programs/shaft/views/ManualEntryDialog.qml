pragma ComponentBehavior: Bound
import QtQuick
import QtQuick.Layouts
import Orvo.Framework
import Orvo.Dialogs
import Orvo.Controls
import Orvo.Shaft

// A row of two fields for each direction.
PopupView {
    id: root

    required property ManualEntryDialogViewModel vm

    header: vm.HeaderText
    contentMargin: 24
    implicitWidth: 760
    implicitHeight: content.implicitHeight
    buttonLayout: "Horizontal"
    buttons: [ok, cancel]
    GM.path: "manualentry"

    ButtonInfo {
        id: cancel
        name: "cancel"
        text: qsTrId("BlockingProgress_Cancel")
        icon: "Icon.Cancel"
        command: root.vm.RequestCloseCommand
    }
    ButtonInfo {
        id: ok
        name: "ok"
        text: qsTrId("AlertDialog_Buttons_Ok")
        icon: "Icon.Ok"
        command: root.vm.AddManualEntryCommand
    }
    GridLayout {
        id: content
        width: parent.width
        columnSpacing: Theme.gap
        rowSpacing: Theme.gap

        PlainText { Layout.row: 0; Layout.column: 0; text: qsTrId("ManualEntry_Vertical"); font.weight: Font.Medium }
        PlainText { Layout.row: 1; Layout.column: 0; text: qsTrId("ManualEntry_Horizontal"); font.weight: Font.Medium }
        LayoutRepeater {
            model: root.vm.Fields
            RowLayout {
                id: entry
                required property ManualEntryFieldVM modelData
                required property int index
                Layout.row: Math.floor(index / 2)
                Layout.column: 1 + index % 2
                spacing: Theme.step

                ResultIcon {
                    Layout.preferredWidth: Theme.touch
                    Layout.preferredHeight: Theme.touch
                    icon: entry.modelData.Icon
                    scaleX: entry.modelData.IconScaleX
                    scaleY: entry.modelData.IconScaleY
                    color: Theme.ink
                }
                InputField { vm: entry.modelData; Layout.fillWidth: true }
            }
        }
        PlainText {
            Layout.row: 2
            Layout.column: 0
            Layout.columnSpan: 3
            Layout.fillWidth: true
            text: qsTrId(root.vm.HasOffsets ? "ManualEntry_AddDialog_PleaseObserveSignConvention" : "ManualEntry_AddDialog_TwoAngles")
            color: Theme.soft
            wrapMode: Text.Wrap
            font.pixelSize: Theme.labelText
        }
    }
}
