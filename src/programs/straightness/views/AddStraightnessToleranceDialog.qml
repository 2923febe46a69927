import QtQuick
import QtQuick.Layouts
import Orvo.Framework
import Orvo.Dialogs
import Orvo.Straightness

PopupView {
    id: root

    required property StraightnessToleranceCreationVM vm

    component Limit: InputField {
        property string direction
        property bool isUpper: false
        property double upperLimit: NaN  // of the same direction
        readonly property bool isReversed: enabled && realValue >= upperLimit

        Layout.fillWidth: true
        Layout.preferredWidth: 1
        classification: Enum.Classification.Small
        largeInfoText: qsTrId(isUpper ? "Straightness_Tolerance_Max" : "Straightness_Tolerance_Min")
        description: direction + ": " + largeInfoText
        fill: Theme.page
        negatable: true
        isRequired: enabled
        inputValid: hasKeyboardFocus || !isReversed
    }

    GM.path: "addtolerance"
    header: qsTrId("Straightness_Tolerance_Add")
    windowMargin: Theme.edge
    contentMargin: 24
    // At the top, so that the system's keyboard does not cover the name.
    verticalWindowAlignment: Qt.AlignTop
    implicitWidth: 640
    implicitHeight: fields.implicitHeight
    buttons: [save]

    ButtonInfo {
        id: save
        text: qsTrId("CreateTemplateDialog_Save")
        icon: "Icon.Save"
        command: root.vm.SubmitToleranceCommand
    }
    GridLayout {
        id: fields
        width: parent.width
        columns: 4
        columnSpacing: Theme.gap
        rowSpacing: Theme.gap

        PlainText { text: qsTrId("Vertical_Short") }
        ToggleSwitch {
            checked: root.vm.UseV
            onToggled: checked => root.vm.UseV = checked
        }
        Limit {
            enabled: root.vm.UseV
            direction: qsTrId("Vertical_Short")
            isUpper: true
            onRealValueChanged: root.vm.VMax = realValue
            Focus.priority: 1
            GM.path: "addtolerance/vmax"
        }
        Limit {
            id: lowerV
            enabled: root.vm.UseV
            direction: qsTrId("Vertical_Short")
            upperLimit: root.vm.VMax
            onRealValueChanged: root.vm.VMin = realValue
            Focus.priority: 2
        }
        PlainText { text: qsTrId("Horizontal_Short") }
        ToggleSwitch {
            checked: root.vm.UseH
            onToggled: checked => root.vm.UseH = checked
            GM.path: "addtolerance/useh"
        }
        Limit {
            enabled: root.vm.UseH
            direction: qsTrId("Horizontal_Short")
            isUpper: true
            onRealValueChanged: root.vm.HMax = realValue
            Focus.priority: 3
        }
        Limit {
            id: lowerH
            enabled: root.vm.UseH
            direction: qsTrId("Horizontal_Short")
            upperLimit: root.vm.HMax
            onRealValueChanged: root.vm.HMin = realValue
            Focus.priority: 4
        }
        PlainText {
            Layout.columnSpan: 2
            text: qsTrId("NameField_Name")
        }
        TextInputField {
            Layout.fillWidth: true
            Layout.columnSpan: 2
            maximumLength: 100
            text: root.vm.Name
            isSuggested: true
            onEdited: text => root.vm.TypeName(text)
            GM.path: "addtolerance/name"
        }
        PlainText {
            // A drawing gives the width of the whole band, and in inches where the limits are in mils.
            readonly property bool isMetric: Units.Current.Unit(Enum.Quantity.Length, Enum.Classification.Small) === qsTrId("Unit_mm")

            Layout.columnSpan: 4
            Layout.alignment: Qt.AlignRight
            text: lowerV.isReversed || lowerH.isReversed ? qsTrId("Straightness_Tolerance_Reversed")
                : root.vm.IsNameTaken ? qsTrId("Straightness_Tolerance_NameTaken")
                : Converters.StringFormat(qsTrId(root.vm.IsBoreCenter ? "BoreCenter_Tolerance_Drawing" : "Straightness_Tolerance_Drawing"), isMetric ? "0.2" : "0.008", isMetric ? "0.1" : "4")
            font.pixelSize: Theme.labelText
        }
    }
}
