import QtQuick
import QtQuick.Layouts
import Orvo.Framework
import Orvo.System

Item {
    id: root

    required property UserInformationVM vm

    ColumnLayout {
        anchors.fill: parent
        spacing: Theme.touchGap

        SettingLabel {
            text: qsTrId("Settings_User_Operator")
        }
        TextInputField {
            GM.path: "./operator"
            Layout.fillWidth: true
            text: root.vm.OperatorName
            isSuggested: true
            onEdited: text => root.vm.OperatorName = text
        }
        SettingLabel {
            text: qsTrId(root.vm.NoCloudConnection ? "Settings_User_Company" : "Settings_User_Company_FromCloud")
        }
        TextInputField {
            GM.path: "./company"
            Layout.fillWidth: true
            enabled: root.vm.NoCloudConnection
            text: root.vm.CompanyName
            onEdited: text => root.vm.CompanyName = text
        }
        SettingLabel {
            text: qsTrId("Settings_Logo")
        }
        Card {
            Layout.fillWidth: true
            Layout.fillHeight: true
            Image {
                anchors.fill: parent
                anchors.margins: Theme.gap
                source: root.vm.UserLogo
                cache: false
                autoTransform: true
                mipmap: true
                fillMode: Image.PreserveAspectFit
            }
        }
        RowLayout {
            spacing: Theme.touchGap
            CommandButton {
                Layout.fillWidth: true
                text: qsTrId("Settings_Logo_Select")
                command: root.vm.SelectLogoCommand
            }
            CommandButton {
                text: qsTrId("Settings_Logo_Reset")
                command: root.vm.ResetLogoCommand
            }
        }
    }
}
