import QtQuick
import Orvo.Framework
import Orvo.Programs

// The code of a printed label, by which the measurement is found again: the user scans one, or removes it.
Row {
    id: root

    required property NamingDialogVM vm

    visible: vm.CameraIsAvailable || vm.QRCode !== ""
    spacing: Theme.touchGap

    CommandButton {
        visible: root.vm.CameraIsAvailable
        icon: "Icon.QR"
        text: qsTrId("CodeRow_Scan")
        command: root.vm.StartQR
    }
    PlainText {
        anchors.verticalCenter: parent.verticalCenter
        width: 240
        visible: root.vm.QRCode !== ""
        text: root.vm.QRCode
        elide: Text.ElideMiddle // addresses on the labels of one plant begin alike
    }
    IconButton {
        anchors.verticalCenter: parent.verticalCenter
        visible: root.vm.QRCode !== ""
        text: qsTrId("CodeRow_Delete")
        icon: "Icon.Delete"
        command: root.vm.DeleteQR
    }
}
