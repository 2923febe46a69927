pragma ComponentBehavior: Bound
import QtQuick
import Orvo.Framework
import Orvo.Dialogs
import Orvo.Controls

// The lists of all slots side by side.
PopupView {
    id: root

    required property DeviceListWidgetCollectionVM vm
    readonly property int count: Math.max(1, vm.DeviceLists.Count)

    header: qsTrId("DeviceList_Title")
    contentMargin: 18
    implicitWidth: Math.min(404 * count + Theme.gap * (count - 1), Sizes.ScreenWidth - 2 * Theme.edge)
    implicitHeight: 520
    buttons: Gui.IsManualEnabled ? [done, missing] : [done]
    buttonLayout: "Horizontal"
    GM.path: "devicelists"

    ButtonInfo {
        id: missing
        name: "missing"
        text: qsTrId("DeviceList_Missing")
        icon: "Icon.Help"
        onClicked: Gui.ShowHelp("UNITS_MISSING")
    }
    ButtonInfo {
        id: done
        name: "done"
        text: qsTrId("Keyboard_Done")
        icon: "Icon.Ok"
        command: root.vm.RequestCloseCommand
    }
    Row {
        spacing: Theme.gap
        Repeater {
            model: root.vm.DeviceLists
            DeviceListWidget {
                required property DeviceListWidgetVM modelData
                vm: modelData
                width: (root.width - Theme.gap * (root.count - 1)) / root.count
                height: root.height
                GM.path: "devicelists/" + modelData.Name
            }
        }
    }
}
