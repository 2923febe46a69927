pragma ComponentBehavior: Bound
import QtQuick
import QtQuick.Layouts
import Orvo.Framework
import Orvo.Dialogs
import Orvo.Controls
import Orvo.Scene
import Orvo.ShaftScene
import Orvo.Shaft

// The machines with a field at each distance, and a "+" menu above each machine and coupling.
PageView {
    id: root

    required property PreparePageVM vm
    readonly property var responders: keypad.responders

    GM.path: "prepare"
    Focus.finder: vm

    KeypadButtons {
        id: keypad
        next.command: root.vm.NextFocusCommand
    }

    Card {
        Layout.fillWidth: true
        Layout.fillHeight: true

        ShaftSceneView {
            id: sceneView
            anchors { fill: parent; margins: 1 }
            fillsCard: true
            controller: root.vm.Scene
            // The nine floor distances of three machines fit in one row.
            fieldSize: Qt.size(root.vm.IsTrain ? 124 : 140, 68)
            GM.path: "root/input"

            Repeater {
                model: root.vm.Fields
                SceneField {
                    id: place
                    required property InputFieldVM modelData
                    view: sceneView
                    key: modelData.Key
                    // "Next" must also reach a field that is not shown while the camera is on another one.
                    visible: true
                    opacity: rect ? 1 : 0
                    clip: !rect
                    InputField {
                        anchors.fill: parent
                        vm: place.modelData
                        fill: Theme.page
                        enabled: Gui.IsEditable
                        opacity: 1 // a finished measurement stays readable
                        // The menu's own inputs have the right sidebar.
                        visible: !Gui.FocusRingIsShowing
                    }
                }
            }
            Repeater {
                model: root.vm.Items
                SceneField {
                    id: header
                    required property SetupItemVM modelData
                    required property int index
                    view: sceneView
                    key: "Slot" + modelData.Slot
                    MenuHeader {
                        anchors.fill: parent
                        visible: root.vm.ShowVeruButtons
                        letter: header.modelData.Letter
                        text: header.modelData.Name
                        detail: header.modelData.Detail
                        command: root.vm.VeruMenuButtonCommand
                        parameter: header.index
                        GM.path: "prepare/menu" + header.modelData.Slot
                    }
                }
            }
        }
    }

    actions: [
        PageAction {
            visible: root.vm.CanMirror
            icon: "Icon.Swap"
            text: qsTrId("PreparePage_Mirror")
            command: root.vm.MirrorCommand
            GM.path: "prepare/mirror"
        },
        PageAction {
            visible: root.vm.IsTrain
            Layout.preferredWidth: Theme.barHeight
            icon: "Icon.Chevron.Left"
            command: root.vm.NavigateCommand
            parameter: "L"
            GM.path: "prepare/left"
        },
        PageAction {
            visible: root.vm.IsTrain
            Layout.preferredWidth: Theme.barHeight
            icon: "Icon.Chevron.Right"
            command: root.vm.NavigateCommand
            parameter: "R"
            GM.path: "prepare/right"
        },
        PageAction {
            visible: root.vm.IsTrain && Gui.IsEditable
            icon: "Icon.Add"
            text: qsTrId("PreparePage_AddMachine")
            command: root.vm.AddMachineCommand
            GM.path: "prepare/add"
        },
        ColumnLayout {
            Layout.leftMargin: Theme.step
            // A fixed width. With that of the texts, the bar would be laid out again and again while they are broken
            // into lines.
            Layout.preferredWidth: root.vm.IsTrain ? 400 : 600
            Layout.fillWidth: true
            PageNote {
                visible: root.vm.ShowThermalIcon || root.vm.ThermalIsOff
                icon: "ThermalIcon"
                text: root.vm.ThermalIsOff ? qsTrId("Thermal_IsOff") : qsTrId("Thermal_IsOn")
            }
            PageNote {
                visible: Gui.IsEditable && root.vm.ShowVeruButtons
                icon: root.vm.Message === "" || root.vm.NeedsSpeed ? "Icon.Info" : "Icon.Ok"
                text: root.vm.NeedsOtherMachines ? qsTrId("PreparePage_OtherMachines")
                    : root.vm.Message === "" ? qsTrId("PreparePage_EnterDistances")
                    : root.vm.NeedsSpeed ? qsTrId("PreparePage_EnterSpeed") : root.vm.Message
            }
        }
    ]
    mainAction: MainAction {
        enabled: root.vm.ShowVeruButtons
        icon: root.vm.NeedsDistance ? "Icon.Edit" : root.vm.LeadsToResult ? "Icon.Result" : "Icon.Measure"
        text: root.vm.NeedsDistance ? qsTrId("ResultPage_EnterDistances")
            : root.vm.LeadsToResult ? qsTrId("Result") : qsTrId("Measure")
        command: root.vm.NeedsDistance ? root.vm.EnterDistancesCommand
               : root.vm.LeadsToResult ? root.vm.ResultCommand : root.vm.MeasureCommand
        GM.path: "prepare/next"
    }
}
