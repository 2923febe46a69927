import QtQuick
import Orvo.Logic

// True without a list, and for an array or a list model without entries.
LogicCondition {
    property var list
    onListChanged: reevaluate()

    function evaluate(): void {
        updateOutput(!list || (list.length ?? list.Count ?? list.count) === 0);
    }
}
