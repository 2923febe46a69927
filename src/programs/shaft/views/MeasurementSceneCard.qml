pragma ComponentBehavior: Bound
import QtQuick
import QtQuick.Layouts
import Orvo.Framework
import Orvo.Dialogs
import Orvo.Shaft
import Orvo.ShaftScene

// The coupling in 3D. Around it: the angle, the coupling of a train, the quality, what to do next, and the filter.
Card {
    id: root

    required property MeasurementPageVM vm
    readonly property QuickResultVM current: vm.QuickTable.CurrentResult

    ShaftSceneView {
        anchors { fill: parent; margins: 1 }
        fillsCard: true
        controller: root.vm.Scene
        topInset: couplings.visible ? couplings.height + Theme.step : 0
        bottomInset: Theme.touch
    }
    Rectangle {
        id: angle
        readonly property real value: root.vm.Detectors.LaserTargetS.InclinometerValue
        anchors { left: parent.left; top: parent.top; margins: Theme.gap }
        visible: root.vm.IsHorizontal && !root.vm.IsManualMode && !isNaN(value)
        width: 190
        height: 88
        radius: Theme.buttonRadius
        color: Theme.page
        border { color: root.vm.IsOutOfPosition ? Theme.outside : Theme.sand; width: root.vm.IsOutOfPosition ? 3 : 1 }

        PlainText {
            anchors { right: parent.right; bottom: parent.bottom; margins: 12; bottomMargin: 8 }
            text: root.vm.ClockPosition
            font.pixelSize: Theme.labelText
        }
        NumberText {
            anchors { right: parent.right; top: parent.top; margins: 12; topMargin: 4 }
            value: Units.Current.Angle(angle.value, Enum.Classification.Degree1D) + "°"
        }
    }
    Rectangle {
        id: couplings
        anchors { top: parent.top; horizontalCenter: parent.horizontalCenter; margins: Theme.gap }
        visible: root.vm.CouplingCount > 1
        width: 380
        height: Math.max(60, names.implicitHeight + 12)
        radius: 30
        color: Theme.page
        border.color: Theme.sand

        component UnitPlace: PlainText {
            width: Math.min(implicitWidth, names.width)
            color: Theme.soft
            font.pixelSize: Theme.smallText
        }

        RowLayout {
            anchors { fill: parent; leftMargin: 4; rightMargin: 4 }
            layoutDirection: root.vm.IsMirrored ? Qt.RightToLeft : Qt.LeftToRight

            IconButton {
                icon: root.vm.IsMirrored ? "Icon.Chevron.Right" : "Icon.Chevron.Left"
                command: root.vm.SelectPreviousCouplingCommand
                GM.path: "measure/previous"
            }
            Column {
                id: names
                Layout.fillWidth: true
                PlainText {
                    width: parent.width
                    horizontalAlignment: Text.AlignHCenter
                    text: Converters.StringFormat(qsTrId("MeasurementPage_CouplingOf"), root.vm.CurrentCouplingIndex + 1, root.vm.CouplingCount)
                    font.weight: Font.Medium
                }
                // Long names have a line each.
                Grid {
                    anchors.horizontalCenter: parent.horizontalCenter
                    columns: s.implicitWidth + dash.implicitWidth + m.implicitWidth + 8 > names.width ? 1 : 3
                    columnSpacing: 4
                    horizontalItemAlignment: Grid.AlignHCenter

                    UnitPlace { id: s; text: "S: " + root.vm.CouplingRelativeFirstMachineName }
                    UnitPlace { id: dash; visible: parent.columns > 1; text: "–" }
                    UnitPlace { id: m; text: "M: " + root.vm.CouplingRelativeSecondMachineName }
                }
            }
            IconButton {
                icon: root.vm.IsMirrored ? "Icon.Chevron.Left" : "Icon.Chevron.Right"
                command: root.vm.SelectNextCouplingCommand
                GM.path: "measure/next"
            }
        }
    }
    Tappable {
        id: quality
        anchors { top: parent.top; right: parent.right; margins: Theme.gap }
        width: 194
        height: 60
        visible: root.current !== null && root.current.QualityAvailable && root.current.Points > 0
        enabled: root.current !== null && root.current.QualityIsEnabled
        command: root.vm.QuickTable.DetailsCommand
        GM.path: "measure/details"

        Rectangle {
            anchors.fill: parent
            radius: Theme.buttonRadius
            color: !quality.usable ? Theme.page : quality.pressed ? Theme.pressed(Theme.sand) : Theme.sand
        }
        Column {
            x: Theme.gap
            anchors.verticalCenter: parent.verticalCenter
            PlainText {
                text: root.current ? root.current.QualityText : ""
                font.weight: Font.Medium
            }
            PlainText {
                text: root.current ? Converters.StringFormat(qsTrId("MeasurementPage_QuickTable_Points"), root.current.Points) : ""
                font.pixelSize: Theme.smallText
            }
        }
        Icon {
            anchors { right: parent.right; verticalCenter: parent.verticalCenter; margins: Theme.step }
            visible: quality.usable
            icon: "Icon.Chevron.Right"
        }
    }
    // The detector modes, for developers.
    Grid {
        anchors { left: parent.left; verticalCenter: parent.verticalCenter; margins: Theme.gap }
        visible: root.vm.IsDeveloperMode
        columns: 2
        spacing: Theme.touchGap

        Repeater {
            model: root.vm.IsDeveloperMode ? 8 : 0
            CommandButton {
                required property int index
                width: 64
                height: Theme.touch
                text: (index % 2 === 0 ? "S" : "M") + parameter
                command: index % 2 === 0 ? root.vm.SetSMode : root.vm.SetMMode
                parameter: Math.floor(index / 2)
            }
        }
    }
    RowLayout {
        anchors { left: parent.left; right: parent.right; bottom: parent.bottom; margins: Theme.gap }
        spacing: Theme.gap

        MessagePlace { Layout.fillWidth: true }
        Stepper {
            Layout.preferredWidth: 224
            visible: !root.vm.IsSweepMethod && !root.vm.IsManualMode
            enabled: !root.vm.Acquiring
            text: qsTrId("Values_Filter")
            value: root.vm.Filter.CurrentFilterLevel
            to: root.vm.Filter.MaxFilterLevel
            onStepped: value => root.vm.Filter.CurrentFilterLevel = value
        }
    }
}
