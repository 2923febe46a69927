import QtQuick
import Orvo.Logic

// Follows a boolean property of an element, given by its id or its path. Its first result is false.
LogicCondition {
    property QtObject element
    property string elementPath
    property string propertyPath
    property var evaluation: false
    onEvaluationChanged: reevaluate()

    function evaluate(): void {
        if (typeof evaluation === "boolean")
            updateOutput(evaluation);
    }

    onLoaded: {
        const source = element ?? findElement(elementPath);
        if (source)
            evaluation = Qt.binding(() => propertyPath.split(".").reduce((owner, name) => owner ? owner[name] : undefined, source));
    }
}
