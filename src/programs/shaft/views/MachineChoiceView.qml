import QtQuick
import QtQuick.Layouts
import Orvo.Framework
import Orvo.Controls
import Orvo.ShaftScene
import Orvo.Shaft

// One machine, with its type and its number of foot pairs beside it.
PageView {
    id: root

    required property MachineChoiceViewVM vm
    readonly property var footCounts: vm.SupportedFootCounts

    GM.path: "machine"

    RowLayout {
        spacing: Theme.gap

        Card {
            Layout.fillWidth: true
            Layout.fillHeight: true
            ShaftSceneView {
                anchors { fill: parent; margins: 1 }
                fillsCard: true
                controller: root.vm.Scene
            }
        }
        Card {
            Layout.preferredWidth: root.column
            Layout.fillHeight: true

            ColumnLayout {
                anchors { fill: parent; margins: Theme.gap }
                spacing: Theme.gap

                RowLayout {
                    spacing: Theme.touchGap
                    Layout.fillHeight: false
                    LetterBadge { text: root.vm.Letter }
                    PlainText {
                        text: qsTrId("Shaft_MachineChoice_VeruMenu")
                        font.weight: Font.Medium
                    }
                }
                CommandButton {
                    Layout.fillWidth: true
                    Layout.preferredHeight: Theme.barHeight
                    enabled: Gui.IsEditable
                    icon: "Icon.Chevron.Up"
                    command: root.vm.UpButtonCommand
                    GM.path: "machine/up"
                }
                PlainText {
                    Layout.fillWidth: true
                    Layout.fillHeight: true
                    text: root.vm.MachineTypeName
                    font.pixelSize: 32
                    font.weight: Font.Medium
                    wrapMode: Text.Wrap
                    horizontalAlignment: Text.AlignHCenter
                    verticalAlignment: Text.AlignVCenter
                }
                CommandButton {
                    Layout.fillWidth: true
                    Layout.preferredHeight: Theme.barHeight
                    enabled: Gui.IsEditable
                    icon: "Icon.Chevron.Down"
                    command: root.vm.DownButtonCommand
                    GM.path: "machine/down"
                }
                Stepper {
                    Layout.fillWidth: true
                    Layout.topMargin: Theme.gap
                    enabled: Gui.IsEditable
                    text: qsTrId("MachineChoice_FootPairs")
                    to: root.footCounts.length - 1
                    value: root.footCounts.indexOf(root.vm.CurrentFootCount)
                    valueText: root.vm.CurrentFootCount
                    onStepped: index => root.vm.CurrentFootCount = root.footCounts[index]
                    GM.path: "machine/feet"
                }
            }
        }
    }

    actions: PageAction {
        enabled: Gui.IsEditable && root.vm.MirrorIsEnabled
        icon: "Icon.Swap"
        text: qsTrId("MachineChoice_Mirror")
        command: root.vm.MirrorCommand
        GM.path: "machine/mirror"
    }
    mainAction: MainAction {
        icon: "Icon.Ok"
        text: qsTrId("Keyboard_Done")
        command: root.vm.BackCommand
        GM.path: "machine/back"
    }
}
