pragma ComponentBehavior: Bound
import QtQuick
import Orvo.Framework
import Orvo.Straightness

// All reference modes side by side; with their icons where there is space.
Item {
    id: root

    required property ReferenceModesViewModel vm

    implicitHeight: 60

    Repeater {
        model: root.vm.Count
        CommandButton {
            required property int index

            x: index * (width + Theme.touchGap)
            width: (root.width + Theme.touchGap) / root.vm.Count - Theme.touchGap
            height: root.height
            // The chosen mode of a finished measurement stays readable.
            enabled: root.vm.CanChangeRefMode || selected
            selected: index === root.vm.SelectedIndex
            text: qsTrId(root.vm.Label(index))
            textSize: Theme.labelText
            icon: width > 170 ? root.vm.Icon(index) : ""
            command: root.vm.SelectCommand
            parameter: index
        }
    }
}
