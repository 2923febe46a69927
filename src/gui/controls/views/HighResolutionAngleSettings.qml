import QtQuick
import Orvo.Framework
import Orvo.Dialogs
import Orvo.Controls

PopupView {
    id: root

    required property HighResolutionAngleSettingsVM vm
    readonly property var units: vm.IsSystemUnitImperial ? ["Medium", "Small", "ArcSecond", "Degree"] : ["Medium", "ArcSecond", "Degree"]
    readonly property var unitTexts: ({
            Medium: vm.IsSystemUnitImperial ? qsTrId("Unit_mils/in") : qsTrId("Unit_mm/m"),
            Small: qsTrId("Unit_in/ft"),
            ArcSecond: qsTrId("Unit_arcsec"),
            Degree: qsTrId("HighResolutionAngle_Degrees")
        })
    readonly property var resolutions: ["Default", "High", "Highest"]

    header: qsTrId("Angular_Unit_Resolution_Title")
    contentMargin: 24
    implicitWidth: 592
    implicitHeight: content.height

    component Heading: PlainText {
        color: Theme.soft
        font.pixelSize: Theme.labelText
    }

    Column {
        id: content
        width: parent.width
        spacing: Theme.step

        Heading {
            text: qsTrId("HighResolutionAngle_Unit")
        }
        SegmentedSwitch {
            width: parent.width
            options: root.units.map(unit => root.unitTexts[unit])
            currentIndex: root.units.indexOf(root.vm.CurrentUnit)
            onChosen: index => root.vm.SelectUnitCommand.Execute(root.units[index])
        }
        Heading {
            topPadding: Theme.step
            text: qsTrId("HighResolutionAngle_Resolution")
        }
        SegmentedSwitch {
            width: parent.width
            options: root.resolutions.map(resolution => qsTrId("HighResolutionAngle_Resolution_" + resolution))
            currentIndex: root.resolutions.indexOf(root.vm.CurrentResolution)
            onChosen: index => root.vm.SelectResolutionCommand.Execute(root.resolutions[index])
        }
    }
}
