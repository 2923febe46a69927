import QtQuick
import Orvo.Framework
import Orvo.Controls

// A tolerance grade where there is no room for words: its sign on its colour. Invisible for a value without a grade.
Rectangle {
    id: root

    property int grade: -2

    implicitWidth: 24
    implicitHeight: 24
    radius: 6
    opacity: sign.icon === "" ? 0 : 1
    color: grade < 0 ? Theme.outside : grade === 0 ? ColorConstants.SignalYellow : Theme.ok

    Icon {
        id: sign
        anchors.centerIn: parent
        icon: IconSelector.GetToleranceIcon(root.grade)
        size: 18
        color: root.grade < 0 ? Theme.card : Theme.ink
    }
}
