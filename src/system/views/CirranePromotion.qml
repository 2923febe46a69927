import QtQuick
import QtQuick.Layouts
import Orvo.Framework
import Orvo.Dialogs
import Orvo.System

PopupView {
    id: root

    required property CirranePromotionViewModel vm

    header: qsTrId("Cirrane_Promotion_Header")
    contentMargin: 24
    buttonLayout: "Horizontal"
    implicitWidth: 640
    implicitHeight: body.height
    buttons: [open]

    ButtonInfo {
        id: open
        name: "opencloud"
        text: qsTrId("Cirrane_Promotion_Open")
        icon: "Icon.Settings"
        command: root.vm.OpenCirraneSettings
    }
    RowLayout {
        id: body
        width: parent.width
        spacing: 32

        Icon {
            icon: "Icon.Cloud.Upload"
            color: Theme.soft
            size: IconSizes.Huge
        }
        PlainText {
            Layout.fillWidth: true
            text: qsTrId("Cirrane_Promotion_Body")
            wrapMode: Text.Wrap
            elide: Text.ElideNone
        }
    }
}
