import QtQuick
import Orvo.Framework
import Orvo.Logic

// A button that executes the CommandCondition at a path, with its `parameter`.
CommandButton {
    id: root

    property string commandConditionPath

    onClicked: {
        const condition = finder.findElement(commandConditionPath) as CommandCondition;
        if (condition)
            condition.execute(parameter);
        else
            finder.logError("Did not find a command for CommandButton " + commandConditionPath);
    }
    LogicComponentBase {
        id: finder
    }
}
