import QtQuick
import QtQuick.Layouts
import Orvo.Framework
import Orvo.Controls
import Orvo.Shaft

// The name of a machine or coupling, and the "+" button that opens its menu. A tap on the name opens it too.
Tappable {
    id: root

    required property SetupItemVM vm

    text: vm.Name

    RowLayout {
        anchors.centerIn: parent
        width: Math.min(implicitWidth, root.width)
        spacing: Theme.step

        LetterBadge {
            visible: text !== ""
            text: root.vm.Letter
        }
        ColumnLayout {
            spacing: 0
            PlainText {
                id: name
                Layout.fillWidth: true
                text: root.vm.Name
                font.pixelSize: Theme.labelText
                font.weight: Font.Medium
                wrapMode: Text.Wrap
                maximumLineCount: 2
            }
            PlainText {
                Layout.fillWidth: true
                visible: text !== "" && name.lineCount === 1
                text: root.vm.Detail
                color: Theme.soft
                font.pixelSize: Theme.smallText
            }
        }
        Rectangle {
            implicitWidth: Theme.touch
            implicitHeight: Theme.touch
            radius: width / 2
            color: root.pressed ? Theme.pressed(Theme.sand) : Theme.sand
            Icon {
                anchors.centerIn: parent
                icon: "Icon.Add"
            }
        }
    }
}
