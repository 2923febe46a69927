import QtQuick
import Orvo.Logic

// True while the element that names it as its Focus.responder has the focus.
LogicCondition {
    onFocusNotified: hasFocus => setOut(hasFocus)
}
