import QtQuick
import Orvo.Service

Item {
    id: root
    required property UnitInformationVM vm

    ServiceTable {
        anchors.margins: 0
        model: root.vm.DetectorsInfo
    }
}
