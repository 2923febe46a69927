pragma ComponentBehavior: Bound
import QtQuick
import QtQuick.Layouts
import Orvo.Framework
import Orvo.Controls
import Orvo.Shaft

// The results of all couplings of a train. A tap on a row selects its coupling.
Item {
    id: root

    required property TrainTableVM vm
    readonly property real numberWidth: 190
    readonly property real cellWidth: (width - numberWidth - 2 * Theme.gap) / 4

    GM.path: "traintable"

    component Status: Icon {
        height: 48
        color: Theme.soft
    }

    RowLayout {
        id: heading
        x: Theme.gap
        height: 48
        spacing: 0
        Repeater {
            model: ["TrainTable_Coupling", "TrainTable_Vertical", "TrainTable_Horizontal"]
            PlainText {
                required property int index
                required property string modelData
                Layout.preferredWidth: index === 0 ? root.numberWidth : 2 * root.cellWidth
                text: qsTrId(modelData)
                color: Theme.soft
                font.pixelSize: Theme.labelText
            }
        }
    }
    ScrollPlace { view: list; rows: root.vm.Items }
    ListView {
        id: list
        anchors.fill: parent
        anchors.margins: 1
        anchors.topMargin: heading.height
        clip: true
        boundsBehavior: Flickable.StopAtBounds
        model: root.vm.Items

        delegate: Tappable {
            id: row
            required property TrainTableItemVM modelData

            width: root.width - 2
            height: 80
            text: qsTrId("TrainTable_Coupling") + " " + modelData.CouplingNumber
            onClicked: modelData.Selected = true

            Rectangle {
                anchors.fill: parent
                color: Qt.alpha(Theme.softActive, row.modelData.Selected ? 0.35 : 0)
            }
            Rectangle {
                width: parent.width
                height: Theme.hairline
                color: Theme.sand
            }
            Row {
                x: Theme.gap
                anchors.verticalCenter: parent.verticalCenter
                spacing: 6
                Rectangle {
                    width: 48
                    height: 48
                    radius: Theme.buttonRadius
                    color: row.modelData.SetToleranceColor ? row.modelData.ToleranceBrush : Theme.sand
                    PlainText {
                        anchors.centerIn: parent
                        text: row.modelData.CouplingNumber
                        color: row.modelData.SetToleranceColor ? row.modelData.ToleranceTextBrush : Theme.ink
                        font.pixelSize: Theme.titleText
                        font.weight: Font.Medium
                    }
                }
                Status {
                    visible: row.modelData.IsAdjusted
                    icon: "Icon.Shaft.Result.CouplingAdjusted"
                }
                Status {
                    visible: row.modelData.IsUncertain
                    icon: "Icon.Shaft.Result.CouplingUncertain"
                }
                Status {
                    visible: row.modelData.ThermalCompensation
                    icon: "ThermalIcon"
                }
            }
            Repeater {
                model: row.modelData.Boxes
                RowLayout {
                    id: cell
                    required property int index
                    required property ResultBoxVM modelData
                    x: Theme.gap + root.numberWidth + index * root.cellWidth
                    width: root.cellWidth - Theme.gap
                    height: row.height
                    spacing: Theme.step
                    ResultIcon {
                        Layout.preferredWidth: 40
                        Layout.preferredHeight: 40
                        icon: cell.modelData.ResultIcon
                        scaleX: cell.modelData.IconScaleX
                        scaleY: cell.modelData.IconScaleY
                        color: Theme.ink
                    }
                    Column {
                        Layout.preferredWidth: 104
                        NumberText {
                            anchors.right: parent.right
                            value: cell.modelData.Result
                            size: FontSizes.Header1
                        }
                        PlainText {
                            anchors.right: parent.right
                            text: cell.modelData.InfoText
                            color: Theme.soft
                            font.pixelSize: Theme.smallText
                        }
                    }
                    GradeMark {
                        grade: cell.modelData.NoToleranceColor ? -2 : cell.modelData.ToleranceValue
                        color: cell.modelData.ToleranceBrush
                    }
                    Item {
                        Layout.fillWidth: true
                    }
                }
            }
        }
    }
}
