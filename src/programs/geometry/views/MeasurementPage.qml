import QtQuick
import QtQuick.Layouts
import Orvo.Framework
import Orvo.Controls
import Orvo.Dialogs
import Orvo.Scene
import Orvo.Geometry

// The foundation and the readings at the left; the laser targets and the next point at the right.
PageView {
    id: root

    required property MeasurementPageVM vm
    readonly property bool leadsToResult: vm.CurrentPoint === ""
    readonly property bool hasHeight: !isNaN(vm.LiveHeight)

    GM.path: "measure"

    RowLayout {
        spacing: Theme.gap

        ColumnLayout {
            spacing: Theme.gap
            visible: !root.vm.IsZoomed

            Card {
                Layout.fillWidth: true
                Layout.fillHeight: true

                SceneView {
                    anchors { fill: parent; margins: 4 }
                    scene: root.vm.Scene
                    bottomInset: Theme.touch + Theme.step
                }
                RowLayout {
                    anchors { left: parent.left; right: parent.right; bottom: parent.bottom; margins: Theme.gap }
                    spacing: Theme.gap

                    MessagePlace { Layout.fillWidth: true }
                    FilterStepper {
                        Layout.preferredWidth: 224
                        enabled: Gui.IsEditable && !root.vm.Acquiring
                        filter: root.vm.Filter
                    }
                }
            }
            SectionList {
                vm: root.vm
                Layout.fillHeight: false
            }
        }
        GridLayout {
            columns: root.vm.IsZoomed ? 2 : 1
            columnSpacing: Theme.gap
            rowSpacing: Theme.gap
            Layout.fillWidth: root.vm.IsZoomed
            Layout.preferredWidth: root.column

            RowLayout {
                spacing: Theme.gap
                // Keeps the faces of a pair square.
                Layout.maximumHeight: root.vm.IsTwist ? root.column / 2 + 130 : Infinity

                LaserTarget {
                    vm: root.vm.DetectorVM.LaserTargetM
                    Layout.fillWidth: true
                    Layout.fillHeight: true
                    GM.path: "measure/m"

                    MessagePlace {
                        anchors { left: parent.left; right: parent.right; top: parent.top; topMargin: 6 }
                        anchors { leftMargin: 150; rightMargin: 60 }
                        visible: root.vm.IsZoomed
                    }
                }
                LaserTarget {
                    visible: root.vm.IsTwist
                    vm: root.vm.DetectorVM.LaserTargetS
                    Layout.fillWidth: true
                    Layout.fillHeight: true
                    GM.path: "measure/s"
                }
            }
            Card {
                Layout.fillWidth: !root.vm.IsZoomed
                Layout.fillHeight: root.vm.IsZoomed || root.vm.IsTwist
                Layout.preferredWidth: root.column
                Layout.preferredHeight: 140

                Column {
                    anchors.centerIn: parent
                    width: parent.width - 2 * Theme.gap

                    PlainText {
                        width: parent.width
                        horizontalAlignment: Text.AlignHCenter
                        text: root.leadsToResult ? qsTrId("Geo_AllMeasured") : Converters.StringFormat(qsTrId("Geo_Point"), root.vm.CurrentPoint)
                        font.pixelSize: root.leadsToResult ? Theme.titleText : Theme.valueText
                        font.weight: Font.Medium
                    }
                    PlainText {
                        width: parent.width
                        horizontalAlignment: Text.AlignHCenter
                        text: Converters.StringFormat(qsTrId("Geo_ValuesTaken"), root.vm.MeasuredCount, root.vm.PointCount)
                        color: Theme.soft
                        font.pixelSize: Theme.labelText
                    }
                    // To be read from the far end of the foundation, also while its feet are being adjusted.
                    NumberText {
                        anchors.horizontalCenter: parent.horizontalCenter
                        visible: root.vm.IsZoomed
                        opacity: root.vm.DetectorVM.LaserTargetM.Notice === "" ? 1 : 0.4
                        value: Units.Current.Length(root.hasHeight ? root.vm.LiveHeight : root.vm.DetectorVM.LaserTargetM.PSDVerticalValue, Enum.Classification.Small)
                        minusHangs: true
                        size: 2.4 * Theme.valueText
                        room: parent.width - 2 * minusWidth
                        transformOrigin: Item.Center
                    }
                    PlainText {
                        width: parent.width
                        horizontalAlignment: Text.AlignHCenter
                        visible: root.vm.IsZoomed && root.hasHeight
                        text: qsTrId("Geo_LiveHeight")
                        color: Theme.soft
                        font.pixelSize: Theme.labelText
                    }
                }
            }
        }
    }

    actions: [
        PageAction {
            visible: root.vm.IsTwist
            icon: "Icon.Undo"
            text: qsTrId("Values_Undo")
            command: root.vm.UndoMeasuredValueCommand
            GM.path: "measure/undo"
        },
        PageAction {
            visible: !root.vm.IsTwist
            icon: root.vm.IsZoomed ? "Icon.Zoom.Out" : "Icon.Zoom.In"
            text: qsTrId("LiveDevice_Zoom")
            selected: root.vm.IsZoomed
            command: root.vm.ToggleZoomCommand
            GM.path: "measure/zoom"
        },
        PageAction {
            visible: root.vm.ZeroAndFullVisible
            icon: "Icon.Zero"
            text: qsTrId("LiveDevice_Zero")
            command: root.vm.ZeroCommand
            GM.path: "measure/zero"
        },
        PageAction {
            visible: root.vm.ZeroAndFullVisible
            icon: "Icon.Halve"
            text: qsTrId("LiveDevice_Halve")
            command: root.vm.HalveCommand
            GM.path: "measure/halve"
        },
        PageAction {
            visible: root.vm.ZeroAndFullVisible
            icon: "Icon.Reset"
            text: qsTrId("LiveDevice_Reset")
            command: root.vm.FullCommand
            GM.path: "measure/full"
        }
    ]
    mainAction: [
        MainAction {
            visible: root.vm.NeedsDevices && !root.leadsToResult
            icon: "Icon.Prepare.Connect"
            text: qsTrId("MeasurementPage_Buttons_ChooseUnits")
            command: root.vm.DetectorVM.ShowDeviceLists
            GM.path: "measure/units"
        },
        TakeValueButton {
            visible: !root.vm.NeedsDevices && !root.leadsToResult
            command: root.vm.TakeValueCommand
            GM.path: "measure/take"
        },
        MainAction {
            visible: root.leadsToResult
            icon: "Icon.Geo.Result"
            text: qsTrId("MeasurementPage_Buttons_ShowResult")
            command: root.vm.ResultCommand
            GM.path: "measure/result"
        }
    ]
}
