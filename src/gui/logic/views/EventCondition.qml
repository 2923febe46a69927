import QtQuick
import Orvo.Logic

// Pulses when its view is "Loaded" or "Unloaded".
LogicCondition {
    property string event

    onLoaded: if (event === "Loaded") pulse()
    onUnloading: if (event === "Unloaded") pulse()
}
