pragma ComponentBehavior: Bound
import QtQuick
import Orvo.Framework

// Selects one of a few options, all of them visible. The owner sets the index after a choice: currentIndex: vm.X; onChosen: vm.X = index
Rectangle {
    id: root

    property var options: []
    property int currentIndex: 0
    // While this is 0 or more, only that option can be tapped.
    property int onlyOption: -1
    // For each option; shown where there is space.
    property var icons: []
    readonly property bool showsIcons: icons.length > 0 && width > 150 * options.length
    // For each option: whether it has a warning sign beside its text.
    property var warnings: []

    signal chosen(int index)

    implicitWidth: 404
    implicitHeight: 60
    radius: height / 2
    color: Theme.sand

    Rectangle {
        visible: root.currentIndex >= 0 && root.options.length > 0
        x: 4 + root.currentIndex * width
        y: 4
        width: (root.width - 8) / Math.max(1, root.options.length)
        height: root.height - 8
        radius: height / 2
        color: Theme.card
        Behavior on x {
            NumberAnimation {
                duration: Theme.quick
            }
        }
    }
    Row {
        anchors.fill: parent
        anchors.margins: 4
        Repeater {
            model: root.options
            Tappable {
                id: option
                required property int index
                required property string modelData
                width: (root.width - 8) / root.options.length
                height: parent.height
                text: modelData
                enabled: root.onlyOption < 0 || root.onlyOption === index
                onClicked: root.chosen(index)
                Icon {
                    x: label.x + (label.width - label.contentWidth) / 2 - 30
                    anchors.verticalCenter: parent.verticalCenter
                    visible: root.showsIcons
                    icon: root.icons[option.index] ?? ""
                    size: 22
                    opacity: label.opacity
                }
                PlainText {
                    id: label
                    readonly property real iconRoom: root.showsIcons ? 30 : 0
                    anchors.centerIn: parent
                    anchors.horizontalCenterOffset: iconRoom / 2
                    width: parent.width - 16 - iconRoom
                    text: option.modelData
                    wrapMode: Text.Wrap
                    maximumLineCount: 2
                    horizontalAlignment: Text.AlignHCenter
                    font.weight: option.index === root.currentIndex ? Font.Medium : Font.Normal
                    // The selected option stays readable while the switch is disabled.
                    opacity: option.usable || option.index === root.currentIndex ? 1 : 0.45
                }
                Icon {
                    anchors { right: parent.right; rightMargin: 6; verticalCenter: parent.verticalCenter }
                    visible: root.warnings[option.index] === true
                    icon: "Icon.Warning"
                    color: Theme.outside
                    size: 20
                }
            }
        }
    }
}
