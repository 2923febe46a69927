pragma ComponentBehavior: Bound
import QtQuick
import QtQuick.Layouts
import Orvo.Framework
import Orvo.Service

ServicePageView {
    id: root
    required property TestBenchVM vm
    title: qsTrId("Service_TestBench")
    backCommand: vm.BackCommand

    function fixed(value: double, decimals: int): string {
        return isFinite(value) ? value.toFixed(decimals).replace("-", "\u2212") : "---";
    }

    // The texts of one line of the table; numbers are at the right of their columns.
    component Cells: Row {
        id: cells
        property list<string> texts
        property color color: Theme.ink
        property real size: Theme.bodyText
        x: 18
        width: parent.width - 2 * x

        Repeater {
            model: 7
            PlainText {
                required property int index
                width: index === 0 ? 64 : (cells.width - 64) / 6
                horizontalAlignment: index < 3 ? Text.AlignLeft : Text.AlignRight
                text: cells.texts[index]
                color: cells.color
                font.pixelSize: cells.size
            }
        }
    }

    tools: [
        PlainText {
            anchors.verticalCenter: parent.verticalCenter
            text: qsTrId("Service_Bench_AutoAssign")
        },
        ToggleSwitch {
            checked: root.vm.AutoAssign
            onToggled: checked => root.vm.AutoAssign = checked
            GM.path: "service/autoassign"
        }
    ]

    Card {
        Layout.fillWidth: true
        Layout.fillHeight: true

        Cells {
            y: 18
            texts: ["", qsTrId("Service_SerialNumber"), qsTrId("Service_Panel_State"), "X (mm)", "Y (mm)", qsTrId("Service_Bench_Battery"), qsTrId("Service_Bench_Rate")]
            color: Theme.soft
            size: Theme.labelText
        }
        ListView {
            id: list
            anchors.fill: parent
            anchors.margins: 1
            anchors.topMargin: 48
            anchors.bottomMargin: Theme.step
            clip: true
            boundsBehavior: Flickable.StopAtBounds
            model: root.vm.Items
            delegate: Tappable {
                id: row
                required property TestBenchItemVM modelData
                required property int index
                width: list.width
                height: Math.max(Theme.touch, list.height / 10)
                command: root.vm.SelectDetectorCommand
                parameter: index
                GM.path: "service/slot" + index

                Rectangle {
                    width: parent.width
                    height: row.pressed ? parent.height : 1
                    color: Theme.sand
                }
                Cells {
                    anchors.verticalCenter: parent.verticalCenter
                    texts: [String(row.index), row.modelData.Serial, row.modelData.State, root.fixed(row.modelData.X, 3), root.fixed(row.modelData.Y, 3), root.fixed(row.modelData.Percentage, 0), root.fixed(row.modelData.Rate, 1)]
                }
            }
        }
    }
}
