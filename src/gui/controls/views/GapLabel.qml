import QtQuick
import Orvo.Framework
import Orvo.Controls

GradedLabel {
    required property GapLabelVM vm
    readonly property bool showGap: vm.ShowingGap

    label: vm
    value: Units.Current.Gap(vm.RealValue, vm.GapLength)
    unit: Units.Current.Unit(showGap ? Enum.Quantity.Length : Enum.Quantity.Angle, Enum.Classification.Small)
}
