import QtQuick
import Orvo.Logic

// Follows a boolean.
LogicCondition {
    property bool binding
    onBindingChanged: reevaluate()

    function evaluate(): void {
        updateOutput(binding);
    }
}
