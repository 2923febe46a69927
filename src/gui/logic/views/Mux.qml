import QtQuick
import Orvo.Logic

// Puts out `in2` while `sel` is true, else `in1`. An output that is not a boolean counts as true.
LogicCondition {
    property bool sel
    property var in1
    property var in2
    readonly property string stringOut: typeof out === "string" ? out : ""
    readonly property real floatOut: typeof out === "number" ? out : 0
    onSelChanged: reevaluate()
    onIn1Changed: reevaluate()
    onIn2Changed: reevaluate()

    function evaluate(): void {
        setOut(sel ? in2 : in1);
        performActions();
    }
    function performActions(): void {
        performAll(out === false ? whenFalse : whenTrue);
    }
}
