pragma ComponentBehavior: Bound
import QtQuick
import Orvo.Framework
import Orvo.Dialogs

Item {
    id: root

    required property RadioButtonInputVM vm

    ListView {
        anchors.fill: parent
        spacing: Theme.touchGap
        clip: true
        boundsBehavior: Flickable.StopAtBounds
        model: root.vm.Items
        delegate: CommandButton {
            required property string modelData
            width: ListView.view.width
            height: 72
            selected: modelData === root.vm.Input
            icon: selected ? "Icon.Ok" : ""
            text: modelData
            onClicked: root.vm.Input = modelData
        }
    }
}
