import QtQuick
import Orvo.Logic

// Starts an animation, and performs `completed` at each of its ends.
LogicComponent {
    id: root

    property Animation storyboard
    property list<LogicComponent> completed
    readonly property Connections end: Connections {
        target: root.storyboard
        function onFinished(): void {
            root.performAll(root.completed);
        }
    }

    function perform(): void {
        if (storyboard)
            storyboard.restart();
    }
    function load(): void {
        setUp(completed);
    }
}
