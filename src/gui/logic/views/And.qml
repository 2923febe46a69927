import QtQuick
import Orvo.Logic

// True when all inputs are, and without inputs.
LogicCondition {
    function evaluate(): void {
        updateOutput(conditions().every(input => input.outBool));
    }
}
