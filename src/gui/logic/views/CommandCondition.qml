import QtQuick
import Orvo.Framework
import Orvo.Logic

// Pulses when it is executed, and keeps the argument as the parameter "commandparameter".
LogicCondition {
    // In place of the condition's own behaviour.
    property Command command
    property var commandParameter

    function execute(parameter: var): void {
        if (!command) {
            setParameter("commandparameter", parameter);
            pulse();
        } else if (command.CanExecute(parameter)) {
            command.Execute(parameter);
        }
    }
}
