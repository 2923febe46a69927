import QtQuick
import Orvo.Logic

// Pulses when a number of an element differs from the one before.
InputElement {
    property var previousValue

    function evaluate(): void {
        if (typeof evaluation !== "number")
            return;
        const before = previousValue;
        previousValue = evaluation;
        if (before !== undefined && before !== evaluation)
            pulse();
    }
}
