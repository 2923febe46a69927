import QtQuick
import QtQuick.Layouts
import Orvo.Framework
import Orvo.Service

ServicePageView {
    id: root
    required property DetectorCalibrationVM vm
    title: qsTrId("Service_DetectorCalibration")
    backCommand: vm.BackCommand

    Card {
        Layout.fillWidth: true
        Layout.fillHeight: true

        PlainText {
            x: 19
            width: parent.width - 2 * x
            height: 72
            verticalAlignment: Text.AlignVCenter
            text: root.vm.StepTitle
            font.pixelSize: Theme.titleText
            font.weight: Font.Medium
        }
        VmLoader {
            anchors.fill: parent
            anchors.margins: 1
            anchors.topMargin: 72
            vm: root.vm.SubViewVM
            GM.path: "service/step"
        }
    }
    actions: PageAction {
        visible: root.vm.PreviousVisible
        icon: "Icon.Arrow.Back"
        text: qsTrId("Service_Previous")
        command: root.vm.Previous
    }
    mainAction: MainAction {
        visible: root.vm.NextVisible
        enabled: root.vm.NextIsEnabled
        icon: "Icon.Arrow.Forward"
        text: qsTrId("Service_Next")
        command: root.vm.Next
        GM.path: "service/next"
    }
}
