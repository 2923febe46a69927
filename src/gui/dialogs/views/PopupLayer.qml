import QtQuick
import Orvo.Dialogs

// All popups, the newest on top.
Item {
    id: root

    required property PopupStack vm

    Repeater {
        model: root.vm.Windows
        PopupFrame {
            anchors.fill: parent
        }
    }
}
