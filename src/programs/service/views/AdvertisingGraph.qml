pragma ComponentBehavior: Bound
import QtQuick
import QtQuick.Layouts
import Orvo.Framework
import Orvo.Plot
import Orvo.Service

ServicePageView {
    id: root
    required property AdvertisingGraphVM vm
    title: qsTrId("Service_AdvertisingGraph")
    backCommand: vm.BackCommand

    RowLayout {
        spacing: Theme.gap

        Card {
            Layout.preferredWidth: 280
            Layout.fillHeight: true

            ListView {
                id: list
                anchors.fill: parent
                anchors.margins: Theme.step
                clip: true
                boundsBehavior: Flickable.StopAtBounds
                model: root.vm.Items
                delegate: ListRow {
                    required property AdvertisingItemVM modelData
                    width: list.width
                    icon: modelData.IncludeInGraph ? "Icon.Checkbox.On" : "Icon.Checkbox.Off"
                    text: modelData.Serial.toFixed(0)
                    onClicked: modelData.IncludeInGraph = !modelData.IncludeInGraph
                }
            }
            ServiceNote {
                visible: root.vm.Items.Count === 0
                text: qsTrId(root.vm.HasRadio ? "Service_Advertising_Empty" : "Service_Advertising_NoRadio")
            }
        }
        Card {
            Layout.fillWidth: true
            Layout.fillHeight: true

            PlotView {
                anchors.fill: parent
                anchors.margins: Theme.gap
                vm: root.vm.Graph
            }
        }
    }
    actions: PageAction {
        Layout.preferredWidth: 280
        icon: "Icon.Delete"
        text: qsTrId("Service_Advertising_Clear")
        command: root.vm.ClearGraphCommand
    }
}
