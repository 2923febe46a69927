import QtQuick
import QtQuick.Layouts
import Orvo.Framework
import Orvo.Dialogs
import Orvo.Controls
import Orvo.Shaft

PopupView {
    id: root

    required property AdjustCouplingDialogViewModel vm

    GM.path: "adjustcoupling"

    header: vm.CouplingIndexLabel
    contentMargin: 24
    implicitWidth: 840
    implicitHeight: 380
    buttons: [submit]

    ButtonInfo {
        id: submit
        name: "submit"
        text: qsTrId("AdjustCoupling_Continue")
        icon: "Icon.Ok"
        command: root.vm.SubmitDistances
    }
    RowLayout {
        anchors.fill: parent
        spacing: Theme.gap
        layoutDirection: root.vm.SetupIsMirrored ? Qt.RightToLeft : Qt.LeftToRight

        LaserTarget { Layout.fillHeight: true; Layout.preferredWidth: 250; vm: root.vm.DetectorVM.LaserTargetS; caption: root.vm.LabelS }
        ColumnLayout {
            spacing: Theme.touchGap

            PlainText {
                Layout.fillWidth: true
                Layout.fillHeight: true
                text: qsTrId("AdjustCoupling_Instruction")
                wrapMode: Text.Wrap
            }
            InputField {
                Layout.fillWidth: true
                largeInfoText: qsTrId("AdjustCoupling_SM")
                classification: Enum.Classification.Medium
                realValue: root.vm.SM
                onRealValueChanged: root.vm.SM = realValue
                GM.path: "adjustcoupling/sm"
            }
            InputField {
                Layout.fillWidth: true
                largeInfoText: root.vm.IsSpacerShaft ? "S-A" : qsTrId("AdjustCoupling_SC")
                classification: Enum.Classification.Medium
                negatable: true
                realValue: root.vm.SC
                onRealValueChanged: root.vm.SC = realValue
                GM.path: "adjustcoupling/sc"
            }
        }
        LaserTarget { Layout.fillHeight: true; Layout.preferredWidth: 250; vm: root.vm.DetectorVM.LaserTargetM; caption: root.vm.LabelM }
    }
}
