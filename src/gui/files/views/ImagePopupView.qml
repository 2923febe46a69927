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
