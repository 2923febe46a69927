import QtQuick
import Orvo.Shaft

Item {
    id: root

    required property ShaftToleranceMenuItem vm

    ToleranceList {
        anchors.fill: parent
        vm: root.vm.List
    }
}
