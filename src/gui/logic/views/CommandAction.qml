import QtQuick
import Orvo.Framework
import Orvo.Logic

// Executes a command without asking whether it can be executed.
LogicComponent {
    property Command command
    property var commandParameter

    function perform(): void {
        if (command)
            command.Execute(commandParameter);
    }
}
