import QtQuick
import Orvo.Framework
import Orvo.Programs

// Covers a dialog while its measurement is being stored.
LoadingIndicator {
    id: root

    required property NamingDialogVM vm

    anchors.fill: parent
    anchors.margins: -2 // or a scaled window shows the edge of a field
    color: Theme.card
    text: qsTrId("Dialog_Storing")
    visible: vm.IsStoring
    // Usually the dialog has closed by then.
    SequentialAnimation on opacity {
        running: root.visible
        PropertyAction {
            value: 0
        }
        PauseAnimation {
            duration: 300
        }
        NumberAnimation {
            to: 1
            duration: Theme.quick
        }
    }
}
