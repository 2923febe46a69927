import QtQuick
import Orvo.Framework
import Orvo.Files
import Orvo.Camera

// The live image, upright and as large as fits. Children are drawn over the image.
Rectangle {
    id: root

    required property LiveCameraVM vm
    default property alias content: overlay.data
    readonly property bool isSideways: vm.ImageAngle % 180 !== 0

    color: Theme.dark
    radius: Theme.cardRadius

    Item {
        anchors.centerIn: parent
        width: root.isSideways ? parent.height : parent.width
        height: root.isSideways ? parent.width : parent.height
        visible: root.vm.IsLive
        rotation: root.vm.ImageAngle

        FittedPicture {
            id: picture
            anchors.fill: parent
            vm: root.vm.Webcamera
            transform: Scale {
                origin.y: picture.height / 2
                yScale: root.vm.ImageScaleY
            }
        }
        Item {
            id: overlay
            anchors.centerIn: parent
            width: Math.min(parent.width, parent.height * root.vm.Webcamera.AspectRatio)
            height: width / root.vm.Webcamera.AspectRatio
        }
    }
    PlainText {
        anchors.centerIn: parent
        width: parent.width * 0.7
        visible: !root.vm.IsLive
        text: qsTrId(root.vm.HasFailed ? "Camera_Failed" : "Camera_Starting")
        color: Theme.card
        horizontalAlignment: Text.AlignHCenter
        wrapMode: Text.Wrap
    }
}
