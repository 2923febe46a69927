import QtQuick
import Orvo.Framework
import Orvo.Menu

Item {
    id: root
    required property MissingSettingVM vm

    PlainText {
        width: parent.width
        text: qsTrId("MainMenu_NotAvailable")
        color: Theme.soft
    }
}
