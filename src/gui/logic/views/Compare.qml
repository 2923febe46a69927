import QtQuick
import Orvo.Logic

// Compares two numbers by "gt", "gte", "eq", "lt" or "lte"; any other operator is false.
LogicCondition {
    property real in1
    property real in2
    property string operator: "gt"
    onIn1Changed: reevaluate()
    onIn2Changed: reevaluate()
    onOperatorChanged: reevaluate()

    function evaluate(): void {
        const results = { gt: in1 > in2, gte: in1 >= in2, eq: in1 === in2, lt: in1 < in2, lte: in1 <= in2 };
        updateOutput(results[operator.toLowerCase()] === true);
    }
}
