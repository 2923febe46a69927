import QtQuick
import QtQuick.Layouts
import Orvo.Framework
import Orvo.Dialogs
import Orvo.Controls
import Orvo.System

// The detectors on the left, the update of the chosen one on the right.
PopupView {
    id: root

    required property DetectorUpdateDialogVM vm

    component Paragraph: PlainText {
        Layout.fillWidth: true
        visible: text !== ""
        wrapMode: Text.Wrap
    }

    header: qsTrId("Settings_DetectorUpdate_Title")
    contentMargin: Theme.edge
    implicitWidth: 940
    implicitHeight: 470
    GM.path: "detectorupdate"

    DeviceListWidget {
        id: list
        width: 340
        height: parent.height
        vm: root.vm.DeviceList
        showName: false
        enabled: root.vm.EnableDetectorList
        GM.path: "detectorupdate/list"
    }
    Rectangle {
        id: line
        anchors.left: list.right
        anchors.leftMargin: Theme.edge
        width: 1
        height: parent.height
        color: Theme.sand
    }
    // Not in a layout, whose widths would depend on the texts that wrap here.
    ColumnLayout {
        anchors.fill: parent
        anchors.leftMargin: list.width + 2 * Theme.edge + line.width
        spacing: Theme.step

        Paragraph {
            text: root.vm.DetectorInfoText
            font.pixelSize: Theme.titleText
            font.weight: Font.Medium
        }
        Paragraph {
            text: root.vm.SerialInfoText
            color: Theme.soft
            font.pixelSize: Theme.labelText
        }
        Paragraph {
            Layout.topMargin: Theme.step
            text: root.vm.FileInfoText
            font.weight: Font.Medium
        }
        Paragraph {
            text: root.vm.FileSourceText
            color: Theme.soft
            font.pixelSize: Theme.labelText
        }
        Item {
            Layout.fillHeight: true
        }
        UpdateNotice {
            Layout.fillWidth: true
            visible: text !== "" && !root.vm.ShowProgress
            text: root.vm.WarningText
        }
        Paragraph {
            visible: root.vm.UpdateAvailable || progress.visible
            text: qsTrId("Settings_DetectorUpdate_KeepOn")
            color: Theme.soft
            font.pixelSize: Theme.labelText
        }
        BlockingProgress {
            id: progress
            Layout.fillWidth: true
            visible: root.vm.ShowProgress && !outcome.visible
            label: root.vm.ProgressInfoText
            progress: root.vm.ProgressPercentage
        }
        UpdateNotice {
            id: outcome
            Layout.fillWidth: true
            visible: root.vm.HasProblem || root.vm.UpdateDone
            isGood: root.vm.UpdateDone
            text: root.vm.ProgressInfoText
        }
        // Cancel stays on the left, so that a second tap on the main button cannot hit it.
        Item {
            Layout.fillWidth: true
            Layout.topMargin: Theme.step
            implicitHeight: Theme.barHeight

            CommandButton {
                GM.path: "detectorupdate/cancel"
                height: parent.height
                visible: root.vm.CanCancel
                icon: "Icon.Cancel"
                text: qsTrId("BlockingProgress_Cancel")
                command: root.vm.CancelUpdateCommand
            }
            CommandButton {
                GM.path: "detectorupdate/main"
                anchors.right: parent.right
                width: 280
                visible: root.vm.UpdateAvailable || root.vm.CanResume || root.vm.UpdateDone
                primary: true
                icon: root.vm.UpdateDone ? "Icon.Arrow.Forward" : "Icon.Start"
                text: root.vm.UpdateDone ? qsTrId("Settings_DetectorUpdate_Next") : root.vm.CanResume ? qsTrId("Settings_DetectorUpdate_Resume") : qsTrId("Settings_DetectorUpdate_Start")
                command: root.vm.UpdateDone ? root.vm.CancelUpdateCommand : root.vm.CanResume ? root.vm.ResumeUpdateCommand : root.vm.PerformUpdateCommand
            }
        }
    }
}
