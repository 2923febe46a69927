import QtQuick
import Orvo.Logic

// Writes a value into a property of an element, given by its id or its path. A text that is the path of an element
// is replaced by that element, or by the value of a Parameter.
LogicComponent {
    property QtObject element
    property string elementPath
    property string propertyName
    property var value

    function perform(): void {
        element = element ?? findElement(elementPath);
        const named = typeof value === "string" ? findElement(value) : null;
        const parameter = named as Parameter;
        if (element)
            write(element, propertyName, parameter ? parameter.value : named ?? value);
        else if (typeof value !== "string")
            throw new Error("Property not set. ElementPath: " + elementPath + ", PropertyName: " + propertyName);
    }
}
