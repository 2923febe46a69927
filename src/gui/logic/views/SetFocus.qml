import QtQuick
import Orvo.Framework
import Orvo.Logic

// Gives the application's focus to the element at a path.
LogicComponent {
    property string elementPath

    function perform(): void {
        const element = findElement(elementPath);
        if (element)
            FocusManager.SetCurrentFocus(element);
    }
}
