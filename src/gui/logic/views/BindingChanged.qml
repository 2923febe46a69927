import QtQuick
import Orvo.Logic

// Performs `whenTrue` at each change of a value; `out` stays false.
LogicCondition {
    property var binding
    onBindingChanged: reevaluate()

    function evaluate(): void {
        performAll(whenTrue);
    }
}
