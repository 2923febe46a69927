import QtQuick
import Orvo.Framework
import Orvo.Dialogs

// A numeric field of a page. A tap opens its keypad. Either the view model describes it, or the page does:
// InputField { largeInfoText: …; realValue: vm.Diameter; onRealValueChanged: vm.Diameter = realValue }
InputFieldBase {
    id: root

    property InputFieldVM vm: null
    property string icon
    property string largeInfoText: vm ? vm.LargeInfoText : ""
    property bool showLargeInfoText: vm ? vm.ShowLargeInfoText : true
    property bool forceLargeInfoText: vm ? vm.ForceLargeInfoText : false
    property bool showSmallInfoText: vm ? vm.ShowSmallInfoText : true
    property bool isRequired: vm ? vm.IsRequired : false
    property bool inputValid: true
    // Theme.page for a field on a card.
    property color fill: Theme.card
    readonly property string smallInfoText: unitString === "" ? largeInfoText : largeInfoText === "" ? unitString : largeInfoText + " (" + unitString + ")"
    readonly property bool isEmpty: stringValue === ""

    // The fields of a popup form their own focus group.
    function usualGroup(above: Item): string {
        while (above && !(above as PopupView))
            above = above.parent;
        return above ? String(above) : "fields";
    }

    quantity: vm ? vm.Quantity : Enum.Quantity.Length
    classification: vm ? vm.Classification : Enum.Classification.Default
    keyboardType: vm ? vm.KeyboardType : InputFieldBase.Numeric
    negatable: vm ? vm.Negatable : false
    description: vm && vm.Description !== "" ? vm.Description : largeInfoText
    realValue: vm ? vm.RealValue : NaN
    onRealValueChanged: if (vm)
        vm.RealValue = realValue

    GM.path: vm ? vm.Path : ""
    Focus.group: vm && vm.FocusGroup !== "" ? vm.FocusGroup : usualGroup(parent)
    Focus.priority: vm ? vm.Priority : 0
    Focus.responder: vm && vm.Responder ? vm.Responder : keypad

    implicitWidth: 194
    implicitHeight: 84
    opacity: enabled ? 1 : 0.45

    NumericKeyboardResponder {
        id: keypad
    }
    Rectangle {
        anchors.fill: parent
        radius: Theme.buttonRadius
        color: root.enabled ? root.fill : Theme.sand
        border.width: root.hasKeyboardFocus || !root.inputValid ? 3 : 1
        border.color: !root.inputValid ? Theme.outside : root.hasKeyboardFocus ? Theme.active : Theme.sand
    }
    Icon {
        id: glyph
        x: 16
        anchors.verticalCenter: parent.verticalCenter
        visible: root.icon !== ""
        icon: root.icon
        color: Theme.soft
    }
    Column {
        x: glyph.visible ? 60 : 16
        width: parent.width - x - (required.visible ? 34 : 16)
        anchors.verticalCenter: parent.verticalCenter
        spacing: -4
        PlainText {
            readonly property bool isLarge: root.isEmpty ? root.showLargeInfoText : root.forceLargeInfoText
            width: parent.width
            visible: text !== "" && (isLarge || root.showSmallInfoText)
            text: isLarge ? root.largeInfoText : root.smallInfoText
            color: Theme.soft
            font.pixelSize: isLarge ? Theme.bodyText : Theme.smallText
            fontSizeMode: Text.HorizontalFit
            minimumPixelSize: 14
        }
        NumberText {
            visible: !root.isEmpty
            value: root.stringValue
            size: FontSizes.Header1
            room: parent.width

            Rectangle {
                z: -1
                anchors { fill: parent; leftMargin: -4; rightMargin: -4; topMargin: 5; bottomMargin: 3 }
                visible: root.isSelected
                radius: 4
                color: Theme.softActive
            }
        }
    }
    // A double tap selects the value, too. The page may move the field when the keypad opens.
    SecondTapStopper {
        anchors.fill: parent
        isOpen: root.hasKeyboardFocus
    }
    // A value is still missing here.
    Icon {
        id: required
        anchors.right: parent.right
        anchors.rightMargin: 10
        anchors.verticalCenter: parent.verticalCenter
        visible: root.isRequired && root.isEmpty
        icon: "Icon.Edit"
        color: Theme.soft
        size: IconSizes.Smallest
    }
}
