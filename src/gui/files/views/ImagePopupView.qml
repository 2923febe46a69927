import QtQuick
import Orvo.Framework
import Orvo.Dialogs
import Orvo.Files

PopupView {
    id: root

    required property ImagePopup vm

    header: vm.FileName
    windowMargin: Theme.edge
    contentMargin: Theme.edge
    verticalWindowAlignment: 0
    implicitWidth: 1024

    FittedPicture {
        anchors.fill: parent
        vm: root.vm.Photo
    }
    CommandButton {
        anchors.right: parent.right
        anchors.bottom: parent.bottom
        visible: root.vm.DisplayExif
        text: qsTrId("ImagePopup_ShowExif")
        icon: "ThermalIcon"
        command: root.vm.ShowExif
    }
    LoadingIndicator {
        anchors.fill: parent
        visible: root.vm.Photo.IsLoading
        color: "transparent"
    }
    PlainText {
        anchors.centerIn: parent
        visible: root.vm.Photo.HasFailed
        text: qsTrId("ImagePopup_Invalid")
    }
}
