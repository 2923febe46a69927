pragma ComponentBehavior: Bound
import QtQuick
import QtQuick.Layouts
import Orvo.Framework
import Orvo.Controls
import Orvo.Values

// A card for each slot with the devices that it may take. The button that adds a slot is at that slot's position.
PageView {
    id: root
    required property PreparePageVM vm
    GM.path: "values"

    RowLayout {
        spacing: Theme.gap

        LayoutRepeater {
            model: root.vm.DeviceLists
            Item {
                id: place
                required property DeviceListWidgetVM modelData
                required property int index
                readonly property bool isUsed: index < root.vm.NumberOfSlots

                Layout.fillWidth: true
                Layout.fillHeight: true

                DeviceListCard {
                    anchors.fill: parent
                    visible: place.isUsed
                    vm: place.modelData
                    GM.path: "values/place" + place.modelData.Name

                    IconButton {
                        anchors.right: parent.right
                        anchors.rightMargin: 8
                        y: 10
                        visible: place.index > 0 && place.index === root.vm.NumberOfSlots - 1
                        text: qsTrId("Values_RemovePlace")
                        icon: "Icon.Close"
                        color: Theme.soft
                        command: root.vm.RemoveLastListCommand
                        GM.path: "values/remove" + place.modelData.Name
                    }
                }
                CommandButton {
                    width: parent.width
                    height: 76
                    visible: place.index === root.vm.NumberOfSlots
                    icon: "Icon.Add"
                    text: qsTrId("Values_AddPlace")
                    command: root.vm.AddNewListCommand
                    GM.path: "values/add" + place.modelData.Name
                }
            }
        }
    }

    actions: [
        Card {
            Layout.preferredWidth: root.column
            Layout.fillHeight: true
            ListRow {
                anchors.verticalCenter: parent.verticalCenter
                width: parent.width
                separated: false
                text: qsTrId("Values_ShowDemo")
                onClicked: root.vm.ShowDemo = !root.vm.ShowDemo
                ToggleSwitch {
                    checked: root.vm.ShowDemo
                    onToggled: checked => root.vm.ShowDemo = checked
                    GM.path: "values/showdemo"
                }
            }
        },
        PageAction {
            Layout.preferredWidth: root.column
            icon: "Icon.Settings.Units"
            text: qsTrId("Angular_Unit_Resolution_Button")
            command: root.vm.OpenAngularUnitDialogCommand
        }
    ]
    mainAction: MainAction {
        icon: "Icon.Measure"
        text: qsTrId("Measure")
        command: root.vm.MeasureCommand
        GM.path: "values/measure"
    }
}
