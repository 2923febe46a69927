pragma ComponentBehavior: Bound
import QtQuick
import QtQuick.Layouts
import Orvo.Framework
import Orvo.Shaft

// The measuring methods side by side. While none can be chosen, the one in use stays readable.
Rectangle {
    id: root

    required property MeasurementPageVM vm

    implicitHeight: 60
    radius: height / 2
    color: Theme.sand
    GM.path: "measure/method"

    RowLayout {
        anchors { fill: parent; leftMargin: 4; rightMargin: 4 }
        spacing: 0

        LayoutRepeater {
            model: root.vm.AvailableMethods
            Tappable {
                id: method
                required property MethodVM modelData

                implicitWidth: label.implicitWidth + 16
                implicitHeight: root.height
                Layout.fillWidth: true
                text: modelData.Text
                command: root.vm.ChangeMeasurementMethodCommand
                parameter: modelData
                GM.path: "measure/method/" + modelData.Name

                Rectangle {
                    anchors { fill: parent; topMargin: 4; bottomMargin: 4 }
                    visible: method.modelData.IsActive || method.pressed
                    radius: height / 2
                    color: method.pressed ? Theme.pressed(Theme.card) : Theme.card
                }
                Row {
                    id: label
                    anchors.centerIn: parent
                    spacing: 6
                    opacity: method.usable || method.modelData.IsActive ? 1 : 0.45

                    Icon {
                        anchors.verticalCenter: parent.verticalCenter
                        icon: method.modelData.Icon
                        size: 22
                    }
                    PlainText {
                        anchors.verticalCenter: parent.verticalCenter
                        text: method.text
                        font.pixelSize: Theme.labelText
                        font.weight: Font.Medium
                    }
                }
            }
        }
    }
}
