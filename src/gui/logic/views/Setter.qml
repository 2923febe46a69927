import QtQuick
import Orvo.Logic

// Writes a value into a property of an object when it is performed, and at once when the value changes.
LogicComponent {
    property QtObject target
    property string propertyName
    property var value
    property bool isComplete: false

    Component.onCompleted: isComplete = true
    onValueChanged: if (isComplete) perform()

    function perform(): void {
        write(target, propertyName, value);
    }
}
