pragma ComponentBehavior: Bound
import QtQuick
import QtQuick.Layouts
import Orvo.Framework
import Orvo.Dialogs
import Orvo.Scene
import Orvo.Geometry

// The foundation with a field at each distance; below it the number of points and the kind of foundation.
PageView {
    id: root

    required property PreparePageVM vm

    component Choice: ColumnLayout {
        property alias label: caption.text

        spacing: 4
        enabled: Gui.IsEditable

        PlainText {
            id: caption
            Layout.leftMargin: Theme.gap
            color: Theme.soft
            font.pixelSize: Theme.labelText
        }
    }

    GM.path: "prepare"

    Card {
        Layout.fillWidth: true
        Layout.fillHeight: true

        PageSceneView {
            id: sceneView
            anchors { fill: parent; margins: 1 }
            fillsCard: true
            scene: root.vm.Scene
            GM.path: "root/input"
            fieldSize: Qt.size(132, 68)

            Repeater {
                model: root.vm.MeasurePointDistances
                SceneField {
                    id: place
                    required property InputFieldVM modelData
                    view: sceneView
                    key: modelData.Key
                    // "Next" must also reach a field that is not shown while the camera is on another one.
                    visible: root.vm.IsInputFieldsVisible
                    opacity: rect ? 1 : 0
                    clip: !rect
                    InputField {
                        anchors.fill: parent
                        vm: place.modelData
                        fill: Theme.page
                        enabled: Gui.IsEditable
                        opacity: 1 // a finished measurement stays readable
                    }
                }
            }
        }
        MessagePlace {
            anchors { left: parent.left; right: parent.right; bottom: parent.bottom; margins: Theme.gap }
            anchors.rightMargin: Theme.gap + sceneView.rightInset
        }
    }
    RowLayout {
        spacing: Theme.gap
        visible: root.vm.NumberOfPointsConfiguration || root.vm.FoundationTypeConfiguration

        Choice {
            label: qsTrId("Geo_NumberOfPoints")
            visible: root.vm.NumberOfPointsConfiguration
            SegmentedSwitch {
                Layout.fillWidth: true
                options: root.vm.PointNumbers
                currentIndex: root.vm.CurrentPointsIndex
                onChosen: index => root.vm.SelectNumberOfMeasurePoints(Number(options[index]))
            }
        }
        Choice {
            label: qsTrId("Geo_Foundation")
            visible: root.vm.FoundationTypeConfiguration
            Layout.fillWidth: false
            SegmentedSwitch {
                Layout.preferredWidth: root.column
                options: [qsTrId("Geo_Foundation_FlatTable"), qsTrId("Geo_Foundation_Beams"), qsTrId("Geo_Foundation_Rails")]
                currentIndex: root.vm.SelectedFoundationType
                onChosen: index => root.vm.SelectFoundation(index)
            }
        }
    }

    actions: [
        PageAction {
            Layout.preferredWidth: 250
            enabled: Gui.IsEditable
            icon: root.vm.IsInputFieldsVisible ? "Icon.Twist.InputFields.Hide" : "Icon.Twist.InputFields.Show"
            text: root.vm.IsInputFieldsVisible ? qsTrId("Twist_PreparePage_Hide") : qsTrId("Twist_PreparePage_Show")
            command: root.vm.HideShowInputFields
            GM.path: "prepare/distances"
        },
        PageAction {
            enabled: Gui.IsEditable
            icon: "Icon.Settings"
            text: qsTrId("Settings")
            command: root.vm.OpenAppSettingsCommand
            GM.path: "prepare/settings"
        }
    ]
    mainAction: MainAction {
        readonly property bool needsDistances: root.vm.Message !== ""

        icon: needsDistances ? "Icon.Edit" : "Icon.Measure"
        text: needsDistances ? qsTrId("ResultPage_EnterDistances") : qsTrId("Measure")
        command: needsDistances ? root.vm.EnterDistancesCommand : root.vm.MeasureCommand
        GM.path: "prepare/next"
    }
}
