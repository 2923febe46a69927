pragma ComponentBehavior: Bound
import QtQuick
import QtQuick.Layouts
import Orvo.Framework
import Orvo.ShaftScene
import Orvo.Shaft

// The flange with its numbered bolts, and the shims to add at each.
PageView {
    id: root

    required property ShimViewVM vm

    GM.path: "shims"

    PageTitle { text: qsTrId("ShimView_Title") }
    RowLayout {
        spacing: Theme.gap

        Card {
            Layout.fillWidth: true
            Layout.fillHeight: true
            ShaftSceneView { anchors.fill: parent; anchors.margins: Theme.step; controller: root.vm.Scene }
        }
        Card {
            Layout.preferredWidth: root.column
            Layout.fillHeight: true

            ColumnLayout {
                anchors.fill: parent
                anchors.margins: Theme.edge
                anchors.bottomMargin: Theme.step
                spacing: 0

                PlainText { Layout.bottomMargin: Theme.step; text: root.vm.ArePutIn ? qsTrId("ShimView_PutIn") : qsTrId("FootField_AddShims"); font.weight: Font.Medium }
                LayoutRepeater {
                    model: root.vm.ShimValues.length

                    Item {
                        id: bolt
                        required property int index
                        readonly property string amount: Units.Current.Length(Math.abs(root.vm.ShimValues[index]), Enum.Classification.Small)

                        Layout.fillWidth: true
                        Layout.fillHeight: true
                        GM.path: "shims/bolt" + (index + 1)

                        Rectangle { width: parent.width; height: Theme.hairline; color: Theme.sand }
                        PlainText {
                            anchors.verticalCenter: parent.verticalCenter
                            text: Converters.StringFormat(qsTrId("ShimView_Bolt"), bolt.index + 1)
                            font.pixelSize: Theme.titleText
                        }
                        NumberText {
                            anchors.right: parent.right
                            anchors.verticalCenter: parent.verticalCenter
                            value: (Number(bolt.amount) > 0 ? "+" : "") + bolt.amount
                            unit: Units.Current.Unit(Enum.Quantity.Length, Enum.Classification.Small)
                            size: Math.min(Theme.valueText, bolt.height * 0.75)
                            color: Number(bolt.amount) > 0 ? Theme.ink : Theme.soft
                        }
                    }
                }
            }
        }
    }

    mainAction: MainAction {
        icon: "Icon.Arrow.Back"
        text: qsTrId("ShimView_Back")
        command: root.vm.BackCommand
        GM.path: "shims/back"
    }
}
