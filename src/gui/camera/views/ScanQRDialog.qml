import QtQuick
import QtQuick.Layouts
import Orvo.Framework
import Orvo.Dialogs
import Orvo.Camera

PopupView {
    id: root

    required property ScanQRVM vm

    header: qsTrId("CodeRow_Scan")
    windowMargin: Theme.edge
    contentMargin: Theme.edge
    implicitWidth: 760
    implicitHeight: 616
    GM.path: "scan"

    ColumnLayout {
        anchors.fill: parent
        spacing: Theme.gap

        CameraImage {
            Layout.fillWidth: true
            Layout.fillHeight: true
            vm: root.vm

            // The part of the image that is read.
            Rectangle {
                anchors.centerIn: parent
                width: parent.width * 2 / 3
                height: parent.height * 2 / 3
                radius: Theme.cardRadius
                color: "transparent"
                border.width: 4
                border.color: Theme.active
            }
        }
        PlainText {
            Layout.alignment: Qt.AlignHCenter
            Layout.preferredHeight: 30
            text: qsTrId("ScanQR_Hint")
        }
    }
}
