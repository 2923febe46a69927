import QtQuick
import Orvo.Framework
import Orvo.Straightness

// All reference modes side by side; with their icons where there is space.
SegmentedSwitch {
    required property ReferenceModesViewModel vm
    readonly property var modes: Array.from({ length: vm.Count }, (_, index) => index)

    // The chosen mode of a finished measurement stays readable.
    enabled: vm.CanChangeRefMode
    options: modes.map(mode => qsTrId(vm.Label(mode)))
    icons: modes.map(mode => vm.Icon(mode))
    currentIndex: vm.SelectedIndex
    onChosen: index => vm.SelectCommand.Execute(index)
}
