import QtQuick
import QtQuick.Layouts
import Orvo.Framework
import Orvo.System

Item {
    id: root

    required property CirraneConnectionSettingsVM vm
    readonly property bool isOffline: !vm.IsConnected && !vm.IsConnecting
    readonly property bool hasCode: vm.Code !== ""
    // Some networks never answer, and the attempt lasts two minutes.
    readonly property bool needsHelp: isOffline || (vm.IsConnecting && !vm.IsConnected && patience.isOver)

    Timer {
        id: patience

        property bool isOver: false

        interval: 10000
        running: root.vm.IsConnecting
        onTriggered: isOver = true
    }

    component Paragraph: PlainText {
        Layout.fillWidth: true
        wrapMode: Text.Wrap
        elide: Text.ElideNone
        font.pixelSize: Theme.labelText
    }

    ColumnLayout {
        width: parent.width
        spacing: Theme.gap

        Card {
            Layout.fillWidth: true
            Layout.preferredHeight: Math.max(156, status.implicitHeight + Theme.gap)

            ColumnLayout {
                anchors.centerIn: parent
                width: parent.width - 2 * Theme.gap
                spacing: Theme.step
                visible: root.hasCode

                Paragraph {
                    text: qsTrId("Settings_Cirrane_PairingCode")
                    color: Theme.soft
                    horizontalAlignment: Text.AlignHCenter
                }
                PlainText {
                    GM.path: "./code"
                    Layout.fillWidth: true
                    text: root.vm.Code
                    horizontalAlignment: Text.AlignHCenter
                    fontSizeMode: Text.HorizontalFit
                    font.pixelSize: Theme.valueText
                    font.weight: Font.Medium
                    font.letterSpacing: 2
                }
                Paragraph {
                    text: Converters.StringFormat(qsTrId("Settings_Cirrane_ValidFor"), root.vm.CodeValidFor)
                    color: Theme.soft
                    horizontalAlignment: Text.AlignHCenter
                }
            }
            ColumnLayout {
                id: status

                readonly property bool isReady: root.vm.IsConnected && root.vm.ClientName + root.vm.OrganizationName !== ""

                anchors.centerIn: parent
                width: parent.width - 2 * Theme.gap
                spacing: Theme.step
                visible: !root.hasCode

                Icon {
                    Layout.alignment: Qt.AlignHCenter
                    icon: root.isOffline ? "Icon.Cloud.Off" : status.isReady ? "Icon.Cloud.Paired" : "Icon.Cloud.Connecting"
                    color: status.isReady ? Theme.ok : Theme.soft
                    size: 56
                }
                PlainText {
                    Layout.fillWidth: true
                    visible: root.vm.IsSetUp
                    text: qsTrId(root.vm.IsPaired ? "Settings_Cirrane_Paired" : "Settings_Cirrane_NotPaired")
                    color: Theme.soft
                    horizontalAlignment: Text.AlignHCenter
                    font.pixelSize: Theme.labelText
                }
                PlainText {
                    Layout.fillWidth: true
                    text: !root.vm.IsSetUp ? qsTrId("Settings_Cirrane_NotSetUp")
                        : root.isOffline ? qsTrId("Settings_Cirrane_NoInternet_Access")
                        : status.isReady ? root.vm.OrganizationName : qsTrId("Settings_Cirrane_Connecting")
                    horizontalAlignment: Text.AlignHCenter
                    wrapMode: Text.Wrap
                    maximumLineCount: 3
                    font.pixelSize: Theme.titleText
                    font.weight: Font.Medium
                }
                PlainText {
                    Layout.fillWidth: true
                    visible: status.isReady
                    text: root.vm.ClientName
                    color: Theme.soft
                    horizontalAlignment: Text.AlignHCenter
                    font.pixelSize: Theme.labelText
                }
            }
        }
        Paragraph {
            visible: root.vm.IsPaired || root.hasCode || root.needsHelp
            text: qsTrId(!root.vm.IsSetUp ? "Settings_Cirrane_NotSetUp_Text"
                : !root.vm.IsPairingStored ? "Settings_Cirrane_NotStored"
                : root.needsHelp ? "Settings_Cirrane_InternetIsRequired"
                : !root.vm.IsPaired ? "Settings_Cirrane_Instructions"
                : root.vm.IsAuthorized ? "Settings_Cirrane_PairedText" : "Settings_Cirrane_NotAccepted")
        }
        CommandButton {
            GM.path: "./unpair"
            Layout.fillWidth: true
            visible: root.vm.IsPaired
            text: qsTrId("Settings_Cirrane_Unpair")
            command: root.vm.UnpairCommand
        }
        Paragraph {
            visible: root.vm.IsPaired
            text: qsTrId("Settings_Cirrane_UnpairText")
            color: Theme.soft
            font.pixelSize: Theme.smallText
        }
    }
}
