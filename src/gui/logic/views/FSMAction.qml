import QtQuick
import Orvo.Logic

// Sends an event, such as "ShaftFSMEvent.Measure", to the state machine of the running program.
LogicComponent {
    property string eventValue
    property var parameter

    function perform(): void {
        sendEvent(eventValue, parameter);
    }
}
