import QtQuick
import Orvo.Framework
import Orvo.Controls

// How strongly the program smooths all values.
Stepper {
    required property FilterSelectionVM filter

    text: qsTrId("Values_Filter")
    value: filter.CurrentFilterLevel
    to: filter.MaxFilterLevel
    onStepped: value => filter.CurrentFilterLevel = value
}
