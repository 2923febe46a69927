pragma ComponentBehavior: Bound
import QtQuick
import QtQuick.Layouts
import Orvo.Framework
import Orvo.Dialogs
import Orvo.Scene
import Orvo.ShaftScene
import Orvo.Shaft

// The two machines with a toggle under each foot pair.
PageView {
    id: root

    required property LockFeetViewVM vm

    GM.path: "root/shaft/lockfeet"

    Component {
        id: footToggle

        CommandButton {
            id: toggle
            required property FootLockStateVM modelData
            Layout.fillWidth: true
            Layout.maximumWidth: 150
            Layout.preferredHeight: 76
            enabled: modelData.CanToggle && (modelData.IsLocked || !modelData.HasSimValue)
            selected: modelData.IsLocked
            icon: modelData.IsLocked ? "Icon.Locked" : ""
            text: modelData.Name
            onClicked: modelData.IsLocked = !modelData.IsLocked
            GM.path: modelData.Path

            SceneLeader {
                view: sceneView
                key: toggle.modelData.Key
                target: toggle
            }
        }
    }
    Card {
        Layout.fillWidth: true
        Layout.fillHeight: true

        ShaftSceneView {
            id: sceneView
            anchors { fill: parent; margins: 1 }
            fillsCard: true
            controller: root.vm.Scene
            leftInset: Theme.touch
            rightInset: Theme.touch
            bottomInset: height - toggles.y + 2 * Theme.gap
        }
        RowLayout {
            id: toggles
            anchors { left: parent.left; right: parent.right; bottom: parent.bottom; margins: Theme.gap }
            spacing: Theme.touchGap

            Item { Layout.fillWidth: true }
            LayoutRepeater { model: root.vm.SMachineFeet; delegate: footToggle }
            Item { Layout.fillWidth: true }
            LayoutRepeater { model: root.vm.MMachineFeet; delegate: footToggle }
            Item { Layout.fillWidth: true }
        }
    }

    actions: MessagePlace {
        Layout.preferredWidth: 2 * root.column + Theme.gap
    }
    mainAction: MainAction {
        enabled: root.vm.StateIsValid || !Gui.IsEditable
        icon: root.vm.BackIcon
        text: root.vm.BackText
        command: root.vm.BackCommand
        GM.path: "root/shaft/lockfeet/back"
    }
}
