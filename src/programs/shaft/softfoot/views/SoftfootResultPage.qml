import QtQuick
import QtQuick.Layouts
import Orvo.Framework
import Orvo.Dialogs
import Orvo.Softfoot

// The final value of each foot.
PageView {
    id: root

    required property SoftfootResultPageVM vm

    GM.path: "softfoot"

    Card {
        Layout.fillWidth: true
        Layout.fillHeight: true

        SoftfootValuesUI {
            anchors { fill: parent; margins: 1 }
            vm: root.vm
            boxSize: Qt.size(152, 92)
            covered: Theme.touch + Theme.gap
        }
        MessagePlace {
            anchors { left: parent.left; right: parent.right; bottom: parent.bottom; margins: Theme.gap }
        }
    }

    actions: [
        PageAction {
            visible: !root.vm.IsUnfinished
            icon: "Icon.Reset"
            Layout.preferredWidth: Theme.actionWidth + 3 * Theme.gap
            text: qsTrId("Softfoot_Remeasure")
            command: root.vm.RemeasureCommand
            GM.path: "softfoot/remeasure"
        },
        PageAction {
            visible: root.vm.IsUnfinished
            icon: "Icon.Softfoot.ReturnToShaft"
            text: qsTrId("Softfoot_BackShort")
            command: root.vm.BackCommand
            GM.path: "softfoot/back"
        }
    ]
    mainAction: MainAction {
        icon: root.vm.IsUnfinished ? "Icon.Measure" : "Icon.Softfoot.ReturnToShaft"
        text: qsTrId(root.vm.IsUnfinished ? "Measure" : "Softfoot_Back")
        command: root.vm.IsUnfinished ? root.vm.RemeasureCommand : root.vm.BackCommand
        GM.path: root.vm.IsUnfinished ? "softfoot/next" : "softfoot/back"
    }
}
