import QtQuick
import Orvo.Framework
import Orvo.Controls

GradedLabel {
    required property OffsetLabelVM vm

    label: vm
    value: Units.Current.Length(vm.RealValue, Enum.Classification.Small)
    unit: Units.Current.Unit(Enum.Quantity.Length, Enum.Classification.Small)
}
