import QtQuick
import Orvo.Framework

// The main action of a measuring page.
MainAction {
    icon: "Icon.Add"
    text: qsTrId("Values_TakeValue")
}
