pragma ComponentBehavior: Bound
import QtQuick
import Orvo.Framework
import Orvo.Controls
import Orvo.Shaft

// The graded results of the couplings in view, side by side.
Row {
    id: root

    required property CouplingBarViewModel vm
    // On the adjust page each direction says whether it is live, and its values can fade while it is not.
    property bool showsLive: false
    property bool fadesUnlessLive: false
    property bool vLive: false
    property bool hLive: false

    GM.path: "couplingbar"

    layoutDirection: vm.IsReversed ? Qt.RightToLeft : Qt.LeftToRight

    component Chip: Rectangle {
        property alias icon: sign.icon
        property alias text: word.text

        implicitWidth: word.x + word.implicitWidth + 14
        implicitHeight: 36
        radius: 18
        color: Theme.page
        Icon { id: sign; x: 12; anchors.verticalCenter: parent.verticalCenter; size: 22 }
        PlainText { id: word; x: 42; anchors.verticalCenter: parent.verticalCenter; font.pixelSize: Theme.labelText; font.weight: Font.Medium }
    }

    Repeater {
        model: root.vm.Items

        Item {
            id: item

            required property CouplingViewModel modelData
            readonly property bool isLive: modelData.IsHorizontalView ? root.hLive : root.vLive
            readonly property string path: "couplingbar/" + (modelData.IsHorizontalView ? "h" : "v") + modelData.Index

            width: (root.width - root.spacing * (root.vm.Items.Count - 1)) / Math.max(1, root.vm.Items.Count)
            height: boxes.y + boxes.height
            GM.path: path

            DirectionHeader {
                id: header
                isHorizontalView: item.modelData.IsHorizontalView
                isHorizontal: item.modelData.IsHorizontal
            }
            Row {
                anchors.right: parent.right
                spacing: Theme.step

                Chip {
                    visible: item.modelData.HasThermalCompensation
                    icon: "ThermalIcon"
                    text: qsTrId("ResultPage_Thermal")
                }
                Chip {
                    visible: item.modelData.ShowLabel
                    icon: "Icon.Shaft.CouplingSetting"
                    text: item.modelData.CouplingLabel
                }
                Chip {
                    visible: root.showsLive
                    color: item.isLive ? Theme.softActive : Theme.page
                    icon: item.isLive ? "Icon.Settings.Device" : "Icon.Shaft.Adjust.NotLive"
                    text: item.isLive ? qsTrId("AdjustPage_Live") : qsTrId("AdjustPage_NotLive")
                }
            }
            Row {
                id: boxes

                readonly property real boxWidth: item.modelData.ShowLeft && item.modelData.ShowRight ? (item.width - spacing) / 2 : item.width

                y: header.height + Theme.step
                spacing: Theme.touchGap
                opacity: root.fadesUnlessLive && !item.isLive ? 0.7 : 1

                ResultBox {
                    width: boxes.boxWidth
                    height: 100
                    visible: item.modelData.ShowLeft
                    vm: item.modelData.Left
                    title: vm.InfoText
                    unit: item.modelData.LeftUnit
                    GM.path: item.path + "/left"
                }
                ResultBox {
                    width: boxes.boxWidth
                    height: 100
                    visible: item.modelData.ShowRight
                    vm: item.modelData.Right
                    title: vm.InfoText
                    unit: item.modelData.RightUnit
                    GM.path: item.path + "/right"
                }
            }
        }
    }
}
