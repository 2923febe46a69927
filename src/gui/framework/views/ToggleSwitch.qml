import QtQuick
import Orvo.Framework

// On or off. The owner sets `checked` after a tap: checked: vm.X; onToggled: checked => vm.X = checked
Tappable {
    id: root

    property bool checked: false

    signal toggled(bool checked)

    implicitWidth: 72
    onClicked: toggled(!checked)

    Rectangle {
        anchors.centerIn: parent
        width: 68
        height: 40
        radius: 20
        color: root.checked ? Theme.active : Theme.sand
        opacity: root.usable ? 1 : 0.45
        Rectangle {
            x: root.checked ? 32 : 4
            y: 4
            width: 32
            height: 32
            radius: 16
            color: Theme.card
            Icon {
                anchors.centerIn: parent
                visible: root.checked
                icon: "Icon.Ok"
                size: 22
            }
            Behavior on x {
                NumberAnimation {
                    duration: Theme.quick
                }
            }
        }
    }
}
