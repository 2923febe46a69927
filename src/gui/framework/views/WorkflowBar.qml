pragma ComponentBehavior: Bound
import QtQuick
import Orvo.Framework

// The steps of a program; the current one is filled. Names that are too long are cut off.
Row {
    id: root

    property WorkflowViewModel vm: null
    property real maximumWidth: Infinity
    // For the name of each step, beside its icon and the arrow; the last one has none.
    readonly property real nameWidth: vm ? (maximumWidth + 30) / Math.max(1, vm.Activities.Count) - 96 : 0

    spacing: 4

    Repeater {
        model: root.vm ? root.vm.Activities : null
        Row {
            id: activity
            required property WorkflowActivity modelData
            spacing: root.spacing

            Repeater {
                model: activity.modelData.Tasks
                Tappable {
                    id: task
                    required property WorkflowTask modelData
                    readonly property color ink: modelData.IsSelected ? Theme.ink : Theme.card
                    implicitWidth: content.implicitWidth + 36
                    text: qsTrId(modelData.ToolTip)
                    command: modelData.Command
                    enabled: modelData.IsEnabled
                    opacity: usable ? 1 : 0.4

                    Rectangle {
                        anchors.verticalCenter: parent.verticalCenter
                        width: parent.width
                        height: 48
                        radius: 24
                        color: task.modelData.IsSelected ? Theme.active : task.pressed ? Theme.soft : "transparent"
                        border.width: task.modelData.IsSelected ? 0 : 1
                        border.color: Theme.sand
                    }
                    Row {
                        id: content
                        anchors.centerIn: parent
                        spacing: 8
                        Icon {
                            anchors.verticalCenter: parent.verticalCenter
                            icon: task.modelData.Icon
                            color: task.ink
                            size: 22
                        }
                        PlainText {
                            width: Math.min(implicitWidth, root.nameWidth)
                            text: task.text
                            color: task.ink
                            font.pixelSize: Theme.labelText
                            font.weight: Font.Medium
                        }
                    }
                }
            }
            Icon {
                anchors.verticalCenter: parent.verticalCenter
                visible: activity.modelData.ShowRightIcon
                icon: "Icon.Chevron.Right"
                color: Theme.sand
                size: 22
            }
        }
    }
}
