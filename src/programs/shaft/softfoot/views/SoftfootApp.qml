import QtQuick
import Orvo.Programs
import Orvo.Softfoot

// The soft foot program. Its way home leads to the shaft program.
Item {
    id: root

    required property SoftfootProgram vm

    ProgramView {
        anchors.fill: parent
        vm: root.vm
        homeText: qsTrId("Softfoot_Back")
    }
}
