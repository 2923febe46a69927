import QtQuick
import Orvo.Framework
import Orvo.Straightness

// All reference modes side by side.
SegmentedSwitch {
    required property ReferenceModesViewModel vm

    // The chosen mode of a finished measurement stays readable.
    enabled: vm.CanChangeRefMode
    options: Array.from(vm.Labels, label => qsTrId(label))
    currentIndex: vm.SelectedIndex
    onChosen: index => vm.SelectCommand.Execute(index)
}
