import QtQuick
import Orvo.Framework
import Orvo.Dialogs

// Shows the message strip here, for a page on which it would cover values.
Item {
    id: root

    implicitHeight: Theme.touch
    Component.onCompleted: ++MessagePlaces.count
    Component.onDestruction: --MessagePlaces.count

    MessageArea {
        anchors.centerIn: parent
        room: root.width
        vm: Gui.MessageArea as MessageAreaVM
    }
}
