import QtQuick
import Orvo.Logic

// Animates a number of an element, given by its id or its path. `from` and `to` are numbers or texts; one that is not
// set is the current value.
BeginStoryboard {
    property QtObject targetElement
    property string targetElementPath
    property string propertyPath
    property var from
    property var to
    // Seconds.
    property real duration

    storyboard: NumberAnimation {
        id: animation
    }

    function perform(): void {
        animation.stop();
        animation.target = targetElement ?? findElement(targetElementPath);
        animation.property = propertyPath;
        animation.from = Number(from ?? animation.target[propertyPath]);
        animation.to = Number(to ?? animation.target[propertyPath]);
        animation.duration = duration * 1000;
        animation.start();
    }
}
