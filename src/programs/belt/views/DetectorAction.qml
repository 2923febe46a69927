import QtQuick
import QtQuick.Layouts
import Orvo.Framework
import Orvo.Belt

// Names the belt device and opens the list of devices.
PageAction {
    id: root

    required property PulvoPageVM page

    Layout.preferredWidth: 280
    visible: Gui.IsEditable || page.DetectorName !== ""
    enabled: Gui.IsEditable
    icon: "Icon.Pulvo.Detector"
    text: page.DetectorName !== "" ? page.DetectorName : qsTrId("Pulvo_ChooseUnit")
    command: page.ShowDetectorList
    GM.path: "./unit"

    Icon {
        anchors { right: parent.right; top: parent.top; margins: 8 }
        visible: root.page.HasLowBattery
        icon: "Icon.Battery.Low"
        color: Theme.outside
        size: 24
    }
}
