pragma ComponentBehavior: Bound
import QtQuick
import QtQuick.Layouts
import Orvo.Framework
import Orvo.Dialogs
import Orvo.Help

PopupView {
    id: root

    required property LogWindowViewModel vm
    // The widths of the columns time, level and module.
    readonly property var widths: [230, 140, 210]

    header: qsTrId("LogWindow_Title")
    windowMargin: Theme.edge
    contentMargin: Theme.edge
    horizontalWindowAlignment: 0
    verticalWindowAlignment: 0
    GM.path: "log"

    component Check: CommandButton {
        property string label
        property int count: -1
        Layout.fillWidth: true
        text: qsTrId(label) + (count < 0 ? "" : " " + count)
        textSize: Theme.labelText
        icon: selected ? "Icon.Checkbox.On" : "Icon.Checkbox.Off"
    }
    component Heading: Tappable {
        id: heading
        PlainText {
            anchors.verticalCenter: parent.verticalCenter
            text: heading.text
            font.pixelSize: Theme.labelText
            font.weight: Font.Medium
        }
    }
    component Cell: PlainText {
        rightPadding: Theme.step
        font.pixelSize: Theme.smallText
    }

    ColumnLayout {
        anchors.fill: parent
        spacing: Theme.touchGap

        RowLayout {
            spacing: Theme.touchGap
            TextInputField {
                Layout.fillWidth: true
                placeholderText: qsTrId("LogWindow_Search")
                text: root.vm.Filter
                onEdited: text => root.vm.Filter = text
            }
            CommandButton {
                text: qsTrId("LogWindow_Reset")
                icon: "Icon.Delete"
                command: root.vm.ResetLog
                GM.path: "log/reset"
            }
        }
        Card {
            Layout.fillWidth: true
            Layout.fillHeight: true

            Row {
                id: headings
                x: Theme.edge
                Heading {
                    width: root.widths[0]
                    text: root.vm.TimeHeader
                    command: root.vm.ToggleTimeSort
                }
                Heading {
                    width: root.widths[1]
                    text: root.vm.LogLevelHeader
                    command: root.vm.ToggleLogLevelSort
                }
                Heading {
                    width: root.widths[2]
                    text: root.vm.ModuleHeader
                    command: root.vm.ToggleModuleSort
                }
                Heading {
                    text: qsTrId("LogWindow_Message")
                    enabled: false
                }
            }
            ListView {
                id: rows
                anchors.fill: parent
                anchors.margins: Theme.edge
                anchors.topMargin: headings.height
                clip: true
                spacing: Theme.step
                boundsBehavior: Flickable.StopAtBounds
                model: root.vm.Logs
                delegate: Row {
                    id: row
                    required property string timeStamp
                    required property string logLevel
                    required property string module
                    required property string message

                    Cell {
                        width: root.widths[0]
                        text: row.timeStamp
                    }
                    Cell {
                        width: root.widths[1]
                        text: row.logLevel
                        color: row.logLevel === "ERROR" ? Theme.outside : Theme.ink
                    }
                    Cell {
                        width: root.widths[2]
                        text: row.module
                    }
                    Cell {
                        width: rows.width - root.widths[0] - root.widths[1] - root.widths[2]
                        text: row.message
                        wrapMode: Text.Wrap
                    }
                }
            }
            ScrollMark {
                view: rows
            }
        }
        RowLayout {
            spacing: Theme.touchGap
            Check {
                label: "LogWindow_Errors"
                count: root.vm.ErrorCount
                selected: root.vm.ShowErrors
                onClicked: root.vm.ShowErrors = !selected
            }
            Check {
                label: "LogWindow_Warnings"
                count: root.vm.WarningCount
                selected: root.vm.ShowWarnings
                onClicked: root.vm.ShowWarnings = !selected
            }
            Check {
                label: "LogWindow_Info"
                count: root.vm.InfoCount
                selected: root.vm.ShowInfo
                onClicked: root.vm.ShowInfo = !selected
                GM.path: "log/info"
            }
            Check {
                label: "LogWindow_Debug"
                count: root.vm.DebugCount
                selected: root.vm.ShowDebug
                onClicked: root.vm.ShowDebug = !selected
            }
            Check {
                label: "LogWindow_Traces"
                count: root.vm.TracesCount
                selected: root.vm.ShowTraces
                onClicked: root.vm.ShowTraces = !selected
            }
            Check {
                label: "LogWindow_Engine"
                selected: root.vm.ShowEngineEvents
                onClicked: root.vm.ShowEngineEvents = !selected
            }
        }
    }
}
