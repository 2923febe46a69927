import QtQuick
import Orvo.Logic

// Performs its actions `time` seconds after it was last performed.
LogicComponent {
    id: root

    default property list<LogicComponent> actions
    property real time
    property real elapsedTime
    readonly property NumberAnimation wait: NumberAnimation {
        target: root
        property: "elapsedTime"
        from: 0
        onFinished: root.performAll(root.actions)
    }

    function perform(): void {
        if (!wait.running) {
            wait.to = time;
            wait.duration = time * 1000;
        }
        wait.restart();
    }
    function load(): void {
        setUp(actions);
    }
}
