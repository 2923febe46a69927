import QtQuick
import Orvo.Framework
import Orvo.Logic

// Base of the conditions. When `out` changes, it performs `whenTrue` or `whenFalse`, then `whenChanged`, and emits
// `outputChanged`, upon which a condition that has it among its `inputs` evaluates again. Loading performs the actions
// of the current output.
LogicComponent {
    id: root

    enum EdgeTrigger { None, Rising, Falling }

    property bool invert: false
    // With an edge, `out` only pulses. The first result is recorded without a pulse.
    property int edge: LogicCondition.None
    property var out: false
    readonly property bool outBool: out === true
    default property list<LogicComponent> inputs
    property list<LogicComponent> whenTrue
    property list<LogicComponent> whenFalse
    property list<LogicComponent> whenChanged

    property bool isLoaded: false
    property var previousResult
    property var parameters: new Map()

    signal outputChanged
    // After the load sequence, and before the members are torn down.
    signal loaded
    signal unloading

    function evaluate(): void {}
    // For the change handlers of inputs, which also run while the view is being created.
    function reevaluate(): void {
        if (isLoaded)
            evaluate();
    }

    function load(): void {
        for (const members of [inputs, whenTrue, whenFalse, whenChanged])
            setUp(members);
        for (const input of conditions())
            input.outputChanged.connect(reevaluate);
        isLoaded = true;
        evaluate();
        performActions();
        loaded();
    }
    function unload(): void {
        if (!isLoaded)
            return;
        unloading();
        isLoaded = false;
        for (const input of conditions())
            input.outputChanged.disconnect(reevaluate);
        for (const members of [inputs, whenTrue, whenFalse, whenChanged]) {
            for (let i = 0; i < members.length; ++i)
                members[i].unload();
        }
    }
    function conditions(): var {
        return Array.from(inputs);
    }

    function updateOutput(result: bool): void {
        const value = result !== invert;
        const before = previousResult;
        previousResult = value;
        if (edge === LogicCondition.None)
            setOut(value);
        else if (before === !value && value === (edge === LogicCondition.Rising))
            pulse();
    }
    function pulse(): void {
        setOut(true);
        setOut(false);
    }
    function setOut(value: var): void {
        if (value === undefined || value === null || value === out)
            return;
        out = value;
        if (!isLoaded)
            return;
        performActions();
        outputChanged();
    }
    // A failing action is logged, and the rest of the pass is skipped.
    function performActions(): void {
        try {
            if (typeof out === "boolean")
                performAll(out ? whenTrue : whenFalse);
            performAll(whenChanged);
        } catch (error) {
            logError(String(error));
        }
    }

    // An undefined or null value removes a parameter that exists.
    function setParameter(key: string, value: var): var {
        const known = parameters.get(key);
        if (!known) {
            parameters.set(key, parameterComponent.createObject(root, { key: key, value: value }));
        } else if (value !== undefined && value !== null) {
            known.value = value;
        } else {
            parameters.delete(key);
            known.parent = null;
            known.destroy();
        }
        return known ?? parameters.get(key);
    }
    property Component parameterComponent: Parameter {
        GM.path: "./" + key
    }

    // A member has no parent item yet: its holder loads it.
    Component.onCompleted: if (parent && !(parent instanceof LogicComponentBase)) load()
    Component.onDestruction: if (!(parent instanceof LogicComponentBase)) unload()
}
