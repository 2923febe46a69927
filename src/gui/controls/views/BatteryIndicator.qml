import QtQuick
import Orvo.Framework
import Orvo.Controls

// The charge of a battery, in percent, as one of seven pictures.
Icon {
    property real batteryLevel: 0
    property int batteryState: BatteryLevel.StateOf(batteryLevel)

    icon: ["Icon.Battery.Empty", "Icon.Battery.20", "Icon.Battery.40", "Icon.Battery.60", "Icon.Battery.80", "Icon.Battery", "Icon.Battery.Unknown"][batteryState]
    color: batteryState === BatteryLevel.BatteryEmpty ? Theme.outside : Theme.dark
}
