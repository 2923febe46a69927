import QtQuick
import QtQuick.Layouts
import Orvo.Framework
import Orvo.Logic

// Conditions and actions: the card appears while both switches are on, and the button fades it for a second.
Rectangle {
    color: Theme.page
    GM.path: "logic"

    And {
        InputBool { binding: first.checked }
        InputElement { element: second; propertyPath: "checked" }
        whenTrue: SetterElement { element: card; propertyName: "visible"; value: true }
        whenFalse: SetterElement { element: card; propertyName: "visible"; value: false }
    }
    CommandCondition {
        GM.path: "./fade"
        whenTrue: [
            AnimateDouble { targetElement: card; propertyPath: "opacity"; to: 0.2; duration: 0.2 },
            Delay {
                time: 1
                Setter { target: card; propertyName: "opacity"; value: 1 }
            }
        ]
    }

    PageView {
        anchors.fill: parent
        RowLayout {
            spacing: Theme.gap
            ToggleSwitch { id: first; checked: true; onToggled: on => checked = on }
            ToggleSwitch { id: second; checked: true; onToggled: on => checked = on }
            ConditionButton { text: "Fade"; commandConditionPath: "logic/fade" }
        }
        Card {
            id: card
            Layout.fillWidth: true
            Layout.fillHeight: true
            PlainText { anchors.centerIn: parent; text: "Both switches are on" }
        }
    }
}
