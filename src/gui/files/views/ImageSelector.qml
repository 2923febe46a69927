import QtQuick
import QtQuick.Layouts
import Orvo.Framework
import Orvo.Dialogs
import Orvo.Files

PopupView {
    id: root

    required property ImageSelectorVM vm

    header: vm.HeaderCaption
    windowMargin: Theme.edge
    contentMargin: Theme.edge
    verticalWindowAlignment: 0
    implicitWidth: 960
    GM.path: "pictures"

    ColumnLayout {
        anchors.fill: parent
        spacing: Theme.gap

        FileList {
            Layout.fillWidth: true
            Layout.fillHeight: true
            vm: root.vm.List
            emptyText: root.vm.EmptyText
        }
        RowLayout {
            CommandButton {
                Layout.preferredHeight: 72
                Layout.preferredWidth: 280
                visible: root.vm.UsbEnabled
                text: qsTrId("ImageSelector_CheckUSB")
                icon: "Icon.Source.USB"
                command: root.vm.CheckUSB
                GM.path: "pictures/usb"
            }
            Item {
                Layout.fillWidth: true
            }
            CommandButton {
                Layout.preferredHeight: 72
                Layout.preferredWidth: 340
                primary: true
                text: root.vm.SelectCaption
                icon: "Icon.Ok"
                command: root.vm.Select
                GM.path: "pictures/select"
            }
        }
    }
}
