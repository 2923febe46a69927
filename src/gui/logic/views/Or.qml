import QtQuick
import Orvo.Logic

// True when an input is.
LogicCondition {
    function evaluate(): void {
        updateOutput(conditions().some(input => input.outBool));
    }
}
