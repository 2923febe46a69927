import QtQuick
import Orvo.Framework
import Orvo.Dialogs

Item {
    id: root

    required property SidebarToggleVM vm

    ToggleSwitch {
        text: qsTrId(root.vm.Title)
        checked: root.vm.IsChecked
        onToggled: checked => root.vm.IsChecked = checked
    }
}
