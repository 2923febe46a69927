import QtQuick
import Orvo.Framework
import Orvo.Softfoot

// The name and the value of one foot. With a command it selects the foot.
Tappable {
    id: root

    required property SoftfootValueBoxVM vm
    readonly property bool isSelected: vm.State === SoftfootValueBoxVM.Measuring || vm.State === SoftfootValueBoxVM.Blocked
    readonly property bool invites: vm.State === SoftfootValueBoxVM.Selectable && usable

    text: vm.Name
    parameter: vm.Index
    enabled: command !== null
    GM.path: "softfoot_foot" + vm.Index

    Rectangle {
        anchors.fill: parent
        radius: Theme.buttonRadius
        color: root.isSelected ? Theme.softActive : root.pressed ? Theme.sand : Theme.card
        border.width: root.invites || root.isSelected ? 3 : 1
        border.color: root.invites || root.isSelected ? Theme.active : Theme.soft
    }
    PlainText {
        id: name
        x: 12
        y: 6
        text: root.vm.Name
        color: root.isSelected ? Theme.ink : Theme.soft
        font.pixelSize: Theme.labelText
        font.weight: Font.Medium
    }
    Icon {
        anchors { right: parent.right; rightMargin: 10; verticalCenter: name.verticalCenter }
        icon: root.vm.State === SoftfootValueBoxVM.Blocked ? "Icon.Busy" : root.command && root.vm.State === SoftfootValueBoxVM.Done ? "Icon.Ok" : ""
        size: 22
    }
    NumberText {
        anchors { left: name.left; bottom: parent.bottom; bottomMargin: 4 }
        value: Units.Current.Length(root.vm.Value, Enum.Classification.Small)
        unit: Units.Current.Unit(Enum.Quantity.Length, Enum.Classification.Small)
        size: root.height * 0.48
        color: isNaN(root.vm.Value) ? Theme.soft : Theme.ink
        room: root.width - 22
    }
}
