import QtQuick
import QtQuick.Layouts
import Orvo.Framework
import Orvo.Controls

// The card of one detector: letter, angle, battery, its face and its values. A tap opens the list of devices.
Card {
    id: root

    required property LaserTargetBaseVM vm
    // Under the angle; the serial number by default.
    property string caption: vm.SerialNumber
    property bool showPSDVerticalValue: true
    property bool showPSDHorizontalValue: true

    // No layout: one whose width changes with each reading makes Qt report a polish loop.
    component Value: Item {
        property alias name: label.text
        property real value

        Layout.fillWidth: true
        implicitHeight: 38

        PlainText { id: label; anchors.verticalCenter: parent.verticalCenter; color: Theme.soft; font.pixelSize: Theme.labelText }
        NumberText {
            anchors { right: parent.right; verticalCenter: parent.verticalCenter }
            value: Units.Current.Length(parent.value, Enum.Classification.Small)
            unit: Units.Current.Unit(Enum.Quantity.Length, Enum.Classification.Small)
            size: value.length > 6 ? 26 : 32
        }
    }

    implicitWidth: 194
    implicitHeight: 320

    ColumnLayout {
        anchors { fill: parent; margins: 14; bottomMargin: 8 }
        spacing: 0

        RowLayout {
            spacing: 22  // space for a minus
            layoutDirection: root.vm.TargetAlignment === Qt.AlignLeft ? Qt.LeftToRight : Qt.RightToLeft

            LetterBadge { text: root.vm.Letter }
            Column {
                Layout.fillWidth: true
                Layout.preferredWidth: 0 // its children follow its width
                NumberText {
                    x: root.vm.TargetAlignment === Qt.AlignLeft ? 0 : parent.width - width
                    visible: root.vm.InclinometerVisible
                    value: Units.Current.Angle(root.vm.InclinometerValue, Enum.Classification.Degree1D) + "°"
                    minusHangs: true
                    size: Theme.bodyText
                }
                PlainText {
                    width: parent.width
                    visible: text !== ""
                    text: root.caption
                    color: Theme.soft
                    font.pixelSize: Theme.smallText
                    fontSizeMode: Text.HorizontalFit
                    minimumPixelSize: 14
                    horizontalAlignment: root.vm.TargetAlignment
                }
            }
            BatteryIndicator {
                visible: !isNaN(root.vm.BatteryPercentage)
                batteryLevel: root.vm.BatteryPercentage
                color: root.vm.BatteryWarningVisible ? Theme.outside : Theme.soft
                size: 24
            }
        }
        LaserTargetFace {
            vm: root.vm
            Layout.fillWidth: true
            Layout.fillHeight: true
            Layout.topMargin: 10
            Layout.bottomMargin: 8
        }
        Value {
            name: "V"
            value: root.vm.PSDVerticalValue
            visible: root.showPSDVerticalValue
        }
        // Takes up space also for a one-axis detector, so that both targets of a pair have the same size.
        Value {
            name: "H"
            value: root.vm.PSDHorizontalValue
            visible: root.showPSDHorizontalValue
            opacity: root.vm.ShowVerticalCenterLine ? 1 : 0
        }
    }
    Tappable {
        anchors.fill: parent
        enabled: root.vm.CanOpenDetectorList
        text: root.vm.Letter
        command: root.vm.DetectorMenuCommand
    }
}
