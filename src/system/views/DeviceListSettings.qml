import QtQuick
import Orvo.Controls
import Orvo.Framework
import Orvo.System

Item {
    id: root

    required property DeviceListSettingsVM vm

    VmLoader {
        anchors.fill: parent
        vm: root.vm.DeviceList
        // The sidebar's heading has the same text.
        onItemChanged: {
            const list = item as DeviceListWidget;
            if (list)
                list.showName = false;
        }
    }
}
