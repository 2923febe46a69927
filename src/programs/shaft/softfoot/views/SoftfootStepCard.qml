import QtQuick
import QtQuick.Layouts
import Orvo.Framework
import Orvo.Plot
import Orvo.Softfoot

// What to do now with the selected foot, its value, and its movement so far.
Card {
    id: root

    required property SoftfootMeasurementPageVM vm
    // The icon, and the end of the keys of the two texts.
    readonly property var step: {
        if (!vm.IsFocused)
            return vm.NextFoot ? ["Icon.Shaft.Measure.Softfoot", "Choose"] : ["Icon.Ok", "AllDone"];
        if (!vm.IsLive)
            return ["Icon.Warning", vm.IsSilent ? "NoValues" : "NoBeam"];
        switch (vm.Step) {
        case SoftfootMeasurementPageVM.Blocked:
            return ["Icon.Busy", "Blocked"];
        case SoftfootMeasurementPageVM.Loosen:
            return ["Icon.Undo", "Loosen"];
        case SoftfootMeasurementPageVM.Tighten:
            return ["Icon.Redo", "Tighten"];
        case SoftfootMeasurementPageVM.Stable:
            return ["Icon.Redo", "Stable"];
        case SoftfootMeasurementPageVM.ManualMode:
            return ["Icon.Swap", "Manual"];
        default:
            return ["Icon.Busy", "Moving"];
        }
    }

    ColumnLayout {
        anchors { fill: parent; margins: 20 }
        spacing: Theme.step

        RowLayout {
            spacing: Theme.gap

            Rectangle {
                implicitWidth: 64
                implicitHeight: 64
                radius: width / 2
                color: !root.vm.IsFocused ? Theme.page : root.vm.IsLive ? Theme.softActive : Theme.softOutside

                Icon {
                    anchors.centerIn: parent
                    icon: root.step[0]
                    size: 38
                }
            }
            PlainText {
                Layout.fillWidth: true
                text: qsTrId("Softfoot_Step_" + root.step[1])
                font.pixelSize: 30
                font.weight: Font.Medium
                fontSizeMode: Text.HorizontalFit
                minimumPixelSize: Theme.bodyText
            }
        }
        PlainText {
            Layout.fillWidth: true
            Layout.preferredHeight: 70
            text: qsTrId("Softfoot_Hint_" + root.step[1])
            color: Theme.soft
            font.pixelSize: Theme.labelText
            wrapMode: Text.Wrap
        }
        RowLayout {
            opacity: root.vm.ActiveFoot ? 1 : 0

            PlainText {
                Layout.fillWidth: true
                text: root.vm.ActiveFoot ? root.vm.ActiveFoot.Name : ""
                font.pixelSize: Theme.titleText
                font.weight: Font.Medium
            }
            NumberText {
                value: Units.Current.Length(root.vm.ActiveFoot ? root.vm.ActiveFoot.Value : NaN, Enum.Classification.Small)
                unit: Units.Current.Unit(Enum.Quantity.Length, Enum.Classification.Small)
                size: 60
            }
        }
        PlotView {
            Layout.fillWidth: true
            Layout.fillHeight: true
            vm: root.vm.Plot
        }
    }
}
