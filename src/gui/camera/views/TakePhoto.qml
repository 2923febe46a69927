import QtQuick
import QtQuick.Layouts
import Orvo.Framework
import Orvo.Dialogs
import Orvo.Files
import Orvo.Camera

PopupView {
    id: root

    required property TakePhotoVM vm

    header: qsTrId("Camera")
    windowMargin: Theme.edge
    contentMargin: Theme.edge
    horizontalWindowAlignment: 0
    verticalWindowAlignment: 0
    GM.path: "camera"

    ColumnLayout {
        anchors.fill: parent
        spacing: Theme.gap

        CameraImage {
            Layout.fillWidth: true
            Layout.fillHeight: true
            vm: root.vm
        }
        RowLayout {
            spacing: Theme.gap

            FittedPicture {
                Layout.preferredWidth: 112
                Layout.preferredHeight: Theme.barHeight
                visible: root.vm.PhotoCount > 0
                vm: root.vm.LastPhoto
            }
            PlainText {
                Layout.fillWidth: true
                text: root.vm.PhotoCount > 0 ? Converters.StringFormat(qsTrId(Gui.IsEditable ? "Camera_Stored" : "Camera_StoredFinished"), root.vm.PhotoCount) : ""
                wrapMode: Text.Wrap
            }
            CommandButton {
                Layout.preferredWidth: 340
                primary: true
                text: qsTrId("Camera_TakePhoto")
                icon: "Icon.Camera"
                command: root.vm.TakePhotoCommand
                GM.path: "camera/take"
            }
        }
    }
}
