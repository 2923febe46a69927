import QtQuick
import Orvo.Framework
import Orvo.Dialogs

// The main action of a page whose view model finds the next step.
MainAction {
    id: root

    required property ButtonInfo next
    readonly property string name: next.name

    icon: next.icon
    text: next.text
    command: next.command
    // A press that began on another button does not count.
    onNameChanged: {
        root.enabled = false;
        root.enabled = true;
    }
}
