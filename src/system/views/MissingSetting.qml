import QtQuick
import Orvo.Framework
import Orvo.System

Item {
    id: root
    required property MissingSettingVM vm

    PlainText {
        width: parent.width
        text: qsTrId("MainMenu_NotAvailable")
        color: Theme.soft
    }
}
