import QtQuick
import QtQuick.Layouts
import Orvo.Framework
import Orvo.Controls
import Orvo.Reports

// The report at the left. The buttons are in a column, so that the pages have the whole height.
PageView {
    id: root
    required property GenericReportPageVM vm
    readonly property TemplateVM selected: vm.TemplateList.SelectedTemplate
    GM.path: "report"

    component Action: CommandButton {
        ButtonProperties.bindToKey: "" // as in MainAction
        Layout.fillWidth: true
        Layout.preferredHeight: Theme.barHeight
    }

    RowLayout {
        spacing: Theme.gap

        Rectangle {
            Layout.fillWidth: true
            Layout.fillHeight: true
            radius: Theme.cardRadius
            color: Theme.sand

            PdfViewer {
                anchors.fill: parent
                visible: !root.vm.HasFailed
                vm: root.vm.Viewer
                margin: 50
                GM.path: "report/pages"
            }
            // The pages shown are out of date until the render ends.
            Rectangle {
                anchors.fill: parent
                visible: root.vm.ReportIsRendering
                radius: parent.radius
                color: Qt.alpha(Theme.card, 0.6)
            }
            LoadingIndicator {
                anchors.fill: parent
                visible: root.vm.ReportIsRendering
                color: "transparent"
                text: qsTrId("ReportPage_Rendering")
            }
            ColumnLayout {
                anchors.centerIn: parent
                width: parent.width * 0.7
                visible: root.vm.HasFailed && !root.vm.ReportIsRendering
                spacing: Theme.gap

                PlainText {
                    Layout.fillWidth: true
                    text: qsTrId("ReportPage_Failed_Header")
                    horizontalAlignment: Text.AlignHCenter
                    font.pixelSize: Theme.titleText
                    font.weight: Font.Medium
                }
                PlainText {
                    Layout.fillWidth: true
                    text: qsTrId("ReportPage_Failed_Body")
                    horizontalAlignment: Text.AlignHCenter
                    wrapMode: Text.Wrap
                }
                CommandButton {
                    Layout.alignment: Qt.AlignHCenter
                    fill: Theme.card
                    icon: "Icon.Busy"
                    text: qsTrId("ReportPage_Retry")
                    command: root.vm.RetryCommand
                    GM.path: "report/retry"
                }
            }
        }
        ColumnLayout {
            Layout.minimumWidth: root.column
            Layout.maximumWidth: root.column
            spacing: Theme.gap

            Card {
                Layout.fillWidth: true
                Layout.preferredHeight: choices.implicitHeight
                visible: root.vm.TemplateList.HasMultipleReportTemplates || root.vm.PhotosAvailable

                Column {
                    id: choices
                    width: parent.width
                    ListRow {
                        width: parent.width
                        height: Theme.barHeight
                        visible: root.vm.TemplateList.HasMultipleReportTemplates
                        separated: root.vm.PhotosAvailable
                        icon: "ReportIcon"
                        text: qsTrId("ReportPage_Template")
                        detail: root.selected ? root.selected.Name : ""
                        command: root.vm.SelectLayoutsCommand
                        GM.path: "report/templates"
                        Icon {
                            icon: "Icon.Arrow.Forward"
                        }
                    }
                    ListRow {
                        width: parent.width
                        height: Theme.barHeight
                        visible: root.vm.PhotosAvailable
                        separated: false
                        icon: "Icon.Camera"
                        text: qsTrId("ReportPage_Photos_Header")
                        command: root.vm.OpenPhotosCommand
                        GM.path: "report/photos"
                        Icon {
                            icon: "Icon.Arrow.Forward"
                        }
                    }
                }
            }
            Item {
                Layout.fillHeight: true
            }
            PlainText {
                Layout.fillWidth: true
                visible: !root.vm.CanSaveAndShare
                text: qsTrId("ReportPage_FinishFirst")
                color: Theme.soft
                font.pixelSize: Theme.labelText
                wrapMode: Text.Wrap
            }
            Action {
                visible: !root.vm.CanSaveAndShare
                primary: true
                icon: "Icon.Locked"
                text: qsTrId("CompleteDialog_Header")
                command: root.vm.FinishCommand
                GM.path: "report/finish"
            }
            Action {
                visible: root.vm.CanSaveAndShare
                icon: "Icon.Share"
                text: qsTrId("ReportPage_Share")
                command: root.vm.SharePDFCommand
                GM.path: "report/share"
            }
            Action {
                visible: root.vm.CanSaveAndShare
                icon: "ReportExcelIcon"
                text: qsTrId("ReportPage_SaveExcel")
                command: root.vm.SaveExcelCommand
                GM.path: "report/saveexcel"
            }
            Action {
                visible: root.vm.CanSaveAndShare
                primary: true
                fill: root.vm.IsSaved ? Theme.sand : Theme.active
                icon: "ReportPDFIcon"
                text: qsTrId("ReportPage_SavePdf")
                command: root.vm.SavePDFCommand
                GM.path: "report/savepdf"
            }
        }
    }
}
