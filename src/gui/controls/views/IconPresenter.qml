// Only tests and the gallery use this file: no page needs it.
import QtQuick
import Orvo.Framework

// An icon whose colour follows its state.
Icon {
    property bool isSelected: false
    property color enabledColor: Theme.dark
    property color selectedColor: Theme.ink
    property color disabledColor: Theme.sand

    color: !enabled ? disabledColor : isSelected ? selectedColor : enabledColor
}
