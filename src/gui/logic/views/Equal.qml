import QtQuick
import Orvo.Logic

// Compares the outputs of two or more inputs, or else `in1` and `in2` once both are set.
LogicCondition {
    property var in1
    property var in2
    out: true
    onIn1Changed: reevaluate()
    onIn2Changed: reevaluate()

    function evaluate(): void {
        const members = conditions();
        if (members.length >= 2)
            updateOutput(members.every(input => input.out === members[0].out));
        else if ((in1 ?? null) !== null && (in2 ?? null) !== null)
            updateOutput(in1 === in2);
    }
}
