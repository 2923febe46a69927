import QtQuick
import Orvo.Controls

// One result of a coupling. The owner gives the title and the unit.
GradedValue {
    required property ResultBoxVM vm

    value: vm.Result
    icon: vm.ResultIcon
    iconScaleX: vm.IconScaleX
    iconScaleY: vm.IconScaleY
    grade: vm.ToleranceValue
    gradeText: vm.ToleranceTextKey === "" ? "" : qsTrId(vm.ToleranceTextKey)
    gradeColor: vm.ToleranceBrush
}
