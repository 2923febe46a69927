import QtQuick
import Orvo.Logic

// A logic element that a holder sets up and tears down.
LogicComponentBase {
    id: root

    // So that a layout leaves no spacing for it.
    visible: false

    function load(): void {}
    function unload(): void {}
    // What an action does; other elements fail.
    function perform(): void {
        throw new Error("Not an action: " + root);
    }

    function setUp(members: var): void {
        for (let i = 0; i < members.length; ++i) {
            members[i].parent = root;
            members[i].load();
        }
    }
    function performAll(actions: var): void {
        for (let i = 0; i < actions.length; ++i)
            actions[i].perform();
    }
}
